/*
 * Puts the filters of a stream into a bottom sheet: chips for the conditions it has, an editor for
 * one more, and a button that tells how many chats would remain. The conditions live in
 * useStreamFilters, while the one being put together is the draft state of FilterForm. When the
 * draft makes a condition, it is joined to the others as meant, which is both what the debounced
 * query counts and what the bottom button writes back. DraftSections keeps no state: it reports
 * patches, and FilterForm merges them into the draft.
 */
import { useQuery } from "@tanstack/react-query";
import { Plus, X } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { type FilterOptions, useFilterOptions } from "@/entities/stream-filters/options";
import {
  type FilterField,
  type NewFilterCondition,
  newFilterConditionId,
  type StreamFilterCondition,
} from "@/entities/stream-filters/records";
import { useStreamFilters } from "@/entities/stream-filters/useStreamFilters";
import { streamFiltersToWire } from "@/entities/stream-filters/wireConditions";
import { getStreamThreadsForTeam } from "@/entities/streams/api";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import type { StreamKey } from "@/entities/streams/cache";
import { ChoosePeople } from "@/features/choose-people/ChoosePeople";
import { findChoices } from "@/features/choose-people/choices";
import { useSwipeDown } from "@/shared/lib/gestures/useSwipeDown";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useDebouncedValue } from "@/shared/lib/react/useDebouncedValue";
import { Button } from "@/shared/ui/Button";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import { SegmentedChoice } from "@/shared/ui/settings/SegmentedChoice";
import { ConditionValues } from "./ConditionValues";
import {
  type ConditionDraft,
  DISABLED_HINT,
  draftToCondition,
  type FilterTarget,
  filterTargets,
  newConditionDraft,
  type Operator,
  operatorsOf,
} from "./conditionDraft";
import { FilterConditionChip } from "./FilterConditionChip";
import { toPeopleChoices } from "./peopleChoices";

/**
 * The order here is the order in which the fields are offered, with the custom fields after them.
 * The satisfies clause rejects a name that isn't a filter field, yet keeps the literal types.
 */
const FIELDS = ["text", "status", "tag", "responsible", "participant", "deadline"] satisfies FilterField[];
/**
 * Has to be one of FIELDS: start looks for its target by this key, and without a match no draft
 * would open.
 */
const FIRST_FIELD = "status" satisfies FilterField;

interface StreamFilterSheetProps extends StreamKey {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Edits the filters of a stream on phones. */
export default function StreamFilterSheet({ open, onOpenChange, ...props }: StreamFilterSheetProps) {
  const close = () => onOpenChange(false);
  // The handlers sit on the strip at the top alone, which leaves swipes over the form to
  // scrolling. While the offset isn't zero the sheet is moved by it with its transition off, so
  // that it keeps up with the finger; at zero the inline style goes and the classes rule again.
  const { offset, handlers } = useSwipeDown(close);
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent
        side="bottom"
        showCloseButton={false}
        className="top-16 gap-0 rounded-t-2xl"
        style={offset ? { translate: `0 ${offset}px`, transition: "none" } : undefined}
      >
        <div className="touch-none pt-2" {...handlers}>
          <span aria-hidden className="mx-auto block h-1 w-9 rounded-full bg-input" />
        </div>
        <FilterForm {...props} onClose={close} />
      </SheetContent>
    </Sheet>
  );
}

function FilterForm({ teamId, streamId, onClose }: StreamKey & { onClose: () => void }) {
  const { t } = useI18n();
  const filtersApi = useStreamFilters(teamId, streamId);
  const filterOptions = useFilterOptions(teamId, streamId);
  const { conditions } = filtersApi.filters;
  // Null means that no condition is being put together, and then the button to add one is shown.
  const [draft, setDraft] = useState<ConditionDraft | null>(null);
  // What is chosen but not added yet is meant too.
  const meant = useMemo(() => {
    // An unfinished draft gives null, and meant is then the very array of conditions. A finished
    // one needs an id to stand among the others. Since the id is made anew on each run, the memo
    // matters: without it every render would hand the debounce below a different value.
    const chosen = draft && draftToCondition(draft);
    return chosen ? [...conditions, { ...chosen, id: newFilterConditionId() }] : conditions;
  }, [conditions, draft]);
  const count = useChatCount({ teamId, streamId }, meant);
  const targets = filterTargets(FIELDS, filterOptions);
  // The default is taken only when no target is given, which is why the add button calls start
  // through an arrow function: passed directly, it would receive the click event as its target.
  // Choosing another field also comes through here, so the operator and values of the previous one
  // are dropped.
  const start = (target = targets.find(({ key }) => key === FIRST_FIELD)) =>
    setDraft(target ? newConditionDraft("sheet", target) : null);
  return (
    <>
      <header className="flex h-12 shrink-0 items-center gap-2 ps-4 pe-1">
        <SheetTitle className="font-semibold text-lg">{t("Фильтры")}</SheetTitle>
        {conditions.length > 0 && (
          <span className="flex h-5 min-w-5 items-center justify-center rounded-full bg-primary px-1 font-semibold text-primary-foreground text-tiny">
            {conditions.length}
          </span>
        )}
        <Button
          variant="link"
          size="lg"
          className="ms-auto px-2"
          onClick={() => {
            // Resets the stream's own conditions at once, without waiting for the button at the
            // bottom. The draft has to go too, or it would still be part of what is counted and
            // applied.
            filtersApi.reset();
            setDraft(null);
          }}
        >
          {t("Сбросить")}
        </Button>
        <Button
          variant="ghost"
          size="icon"
          aria-label={t("Закрыть")}
          className="size-touch"
          onClick={onClose}
        >
          <X aria-hidden className="size-5 text-muted-foreground" />
        </Button>
      </header>
      <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pt-1 pb-4">
        {(conditions.length > 0 || !draft) && (
          <Section caption={t("Условия")}>
            {conditions.length > 0 && (
              <ul className="flex flex-wrap gap-2">
                {conditions.map((condition) => (
                  <FilterConditionChip
                    key={condition.id}
                    condition={condition}
                    filterOptions={filterOptions}
                    onRemove={() => filtersApi.removeCondition(condition.id)}
                  />
                ))}
              </ul>
            )}
            {conditions.length === 0 && (
              <p className="text-muted-foreground">{t("Фильтров пока нет — добавьте условие.")}</p>
            )}
            {!draft && (
              <Button
                variant="outline"
                size="lg"
                className="mt-3 w-full gap-2 border-dashed"
                onClick={() => start()}
              >
                <Plus aria-hidden />
                {t("Добавить условие")}
              </Button>
            )}
          </Section>
        )}
        {draft && (
          <DraftSections
            draft={draft}
            targets={targets}
            users={filterOptions.users}
            onTarget={start}
            onChange={(patch) => setDraft({ ...draft, ...patch })}
            onCancel={() => setDraft(null)}
            onAdd={(condition) => {
              // The draft must be cleared along with this: left in place, it would turn up in
              // meant a second time, beside the condition just added.
              filtersApi.addCondition(condition);
              setDraft(null);
            }}
          />
        )}
      </div>
      <footer className="shrink-0 border-t px-4 pt-3 pb-[max(1.25rem,env(safe-area-inset-bottom))]">
        <Button
          size="lg"
          className="w-full"
          onClick={() => {
            // Includes the draft if it already makes a condition, so one needn't press the add
            // button first. With two conditions and a finished draft three are written; with an
            // unfinished draft the two are written as they were.
            filtersApi.replaceConditions(meant);
            onClose();
          }}
        >
          {count === undefined ? t("Применить") : t("Применить — {{count}} чат", { count })}
        </Button>
      </footer>
    </>
  );
}

/**
 * Milliseconds without a change before the count is asked for, so that typing a word doesn't send
 * a request for each letter.
 */
const QUIET_MS = 300;

/** How many chats the conditions leave, whether they apply yet or not. */
function useChatCount({ teamId, streamId }: StreamKey, shown: StreamFilterCondition[]): number | undefined {
  // The query key and the request are both made from the delayed value, so an answer is kept under
  // the filters it was asked with. The number on the button can trail the choice for a moment.
  const conditions = useDebouncedValue(shown, QUIET_MS);
  const filters = streamFiltersToWire({ enabled: true, conditions });
  const { data, isError } = useQuery({
    // Below the list, so that what changes it is counted anew.
    queryKey: [...boardThreadsCache.keys.list({ view: "kanban", teamId, streamId, filters }), "count", 1],
    queryFn: async ({ signal }) => {
      // Only the total is read, so a single chat is asked for. Passing the signal on lets the
      // query abort a request whose filters have been left.
      const page = await getStreamThreadsForTeam(teamId, streamId, { filters, limit: 1, skip: 0, signal });
      return page.data.totalCount;
    },
    staleTime: 0,
    gcTime: 0,
    retry: false,
    // New filters make a new key with no data yet. This keeps the last number on the button until
    // the next one arrives, instead of letting its text flicker.
    placeholderData: (previous) => previous,
  });
  // Undefined makes the button show its plain text, before the first answer as well as after a
  // failure. The count is only a hint, and applying works without it.
  return isError ? undefined : data;
}

const Section = ({ caption, children }: { caption: string; children: ReactNode }) => (
  <section>
    <h3 className="mb-2 font-medium text-muted-foreground text-ui">{caption}</h3>
    {children}
  </section>
);

/**
 * These texts pass through t where the operators are drawn, so each is a translation key too. The
 * Record type asks for a text as soon as an operator is added.
 */
const OPERATORS: Record<Operator, string> = {
  one_of: "Один из",
  eq: "Равен",
  not_one_of: "Не один из",
  not_eq: "Не равен",
  gte: "После",
  lte: "До",
  between: "Между",
};

/** For those that a sentence needs in other words. */
const FIELD_OPERATORS: Record<string, Partial<typeof OPERATORS>> = {
  deadline: { eq: "В дату" },
  text: { eq: "Содержит", not_eq: "Не содержит" },
};

interface DraftSectionsProps {
  users: FilterOptions["users"];
  draft: ConditionDraft;
  targets: readonly FilterTarget[];
  onTarget: (target: FilterTarget) => void;
  /**
   * Takes only what changes; the parent spreads it over the draft, and the rest stays as it was.
   */
  onChange: (patch: Partial<ConditionDraft>) => void;
  onCancel: () => void;
  onAdd: (condition: NewFilterCondition) => void;
}

/**
 * Draws the choice of field, operator and value for a draft it doesn't own. A change of operator
 * on a deadline keeps only the first date, so "2026-03-05" and "2026-03-09" under between become
 * "2026-03-05" alone under gte; draftToCondition would otherwise pass on both. Other kinds keep
 * their values. People are chosen right here, and the remaining kinds are left to ConditionValues.
 */
function DraftSections({ draft, targets, users, onTarget, onChange, onCancel, onAdd }: DraftSectionsProps) {
  const { t } = useI18n();
  const { target, operator, values, typed } = draft;
  // Null disables the add button; otherwise this same condition is handed to onAdd, so what
  // enables the button is what gets added.
  const condition = draftToCondition(draft);
  // The field's own words come last and win: for a deadline eq reads "В дату", while gte keeps
  // "После". For a field without an entry undefined is spread, which adds nothing.
  const texts = { ...OPERATORS, ...FIELD_OPERATORS[target.key] };
  return (
    <>
      <Section caption={t("Выберите поле")}>
        <div className="-mx-4 flex gap-2 overflow-x-auto px-4 py-0.5">
          {targets.map((other) => {
            const { key, label, icon: Icon, isDisabled } = other;
            return (
              <button
                key={key}
                type="button"
                aria-pressed={key === target.key}
                disabled={isDisabled}
                onClick={() => onTarget(other)}
                className="flex h-11 shrink-0 items-center gap-2 rounded-full bg-accent px-4 font-medium text-message outline-none focus-visible:focus-ring disabled:opacity-45 aria-pressed:bg-primary aria-pressed:text-primary-foreground"
              >
                <Icon aria-hidden className="size-[18px]" />
                <span className="text-start leading-tight">
                  {label}
                  {isDisabled && <span className="block font-normal text-tiny">{t(DISABLED_HINT)}</span>}
                </span>
              </button>
            );
          })}
        </div>
      </Section>
      <Section caption={`${target.label} · ${t("оператор")}`}>
        <SegmentedChoice
          label={t("оператор")}
          options={operatorsOf(target).map((value) => ({ value, text: t(texts[value]) }))}
          value={operator}
          onChange={(next) =>
            onChange({ operator: next, ...(target.kind === "deadline" && { values: values.slice(0, 1) }) })
          }
        />
      </Section>
      <Section caption={t("Значение")}>
        {target.kind === "people" ? (
          <div className="-mx-4 flex h-64 flex-col">
            <ChoosePeople
              mode="writeOrTick"
              text={typed}
              onText={(next) => onChange({ typed: next })}
              isLoading={false}
              groups={[
                { key: "people", heading: target.label, items: findChoices(toPeopleChoices(users), typed) },
              ]}
              chosen={toPeopleChoices(users, values)}
              onChosen={(chosen) => onChange({ values: chosen.map(({ id }) => id) })}
              searchField={{ placeholder: t("Поиск..."), ariaLabel: t("Поиск...") }}
            />
          </div>
        ) : (
          <ConditionValues draft={draft} onChange={onChange} />
        )}
      </Section>
      <div className="grid grid-cols-2 gap-2">
        <Button variant="ghost" size="lg" onClick={onCancel}>
          {t("Отмена")}
        </Button>
        <Button
          variant="secondary"
          size="lg"
          className="bg-primary-soft text-primary"
          disabled={!condition}
          // As in the popover: a field that is left makes a tag of what was typed, and moves the button from the finger.
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => condition && onAdd(condition)}
        >
          {t("Добавить условие")}
        </Button>
      </div>
    </>
  );
}
