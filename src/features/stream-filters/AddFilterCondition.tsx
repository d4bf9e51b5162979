/*
 * Lets the user build one filter condition in a popover, in two steps. ConditionSteps holds a
 * draft: while it is null the list of targets is shown, and choosing one creates the draft and
 * opens the form. Each control in the form sends a patch that is merged into the draft, and the
 * condition is derived from it again on every render. Once the draft yields a condition,
 * submitting closes the popover and passes the condition to the owner.
 */
import { ArrowLeft, ChevronDown, Plus } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import type { FilterOptions } from "@/entities/stream-filters/options";
import type { FilterField, NewFilterCondition } from "@/entities/stream-filters/records";
import { ChoosePeople } from "@/features/choose-people/ChoosePeople";
import { findChoices } from "@/features/choose-people/choices";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { SegmentedChoice } from "@/shared/ui/settings/SegmentedChoice";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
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
import { toPeopleChoices } from "./peopleChoices";

/**
 * The built-in fields, in the order in which they are handed to filterTargets. `satisfies` checks
 * each name against FilterField and still keeps the list's own narrower type.
 */
const FIELDS = [
  "text",
  "participant",
  "mentioned",
  "responsible",
  "status",
  "tag",
  "deadline",
] satisfies FilterField[];

interface AddFilterConditionProps {
  filterOptions: FilterOptions;
  /** The service can look for people in the messages. */
  hasMentions: boolean;
  /**
   * Called with a finished condition, after the popover has been told to close.
   */
  onAdd: (condition: NewFilterCondition) => void;
}

/** Makes one condition: first what it is about, then what it compares with. */
export function AddFilterCondition(props: AddFilterConditionProps) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  // Needed to find the popover panel around the button, which the new popover is anchored to.
  // Outside such a panel the lookup gives null.
  const trigger = useRef<HTMLButtonElement>(null);
  // Takes the place of props.onAdd below: it has to come after the spread of the props, or the
  // popover would stay open once a condition is added.
  const add = (condition: NewFilterCondition) => {
    setOpen(false);
    props.onAdd(condition);
  };
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        ref={trigger}
        render={
          <TooltipIconButton
            size="icon-sm"
            tooltip={t("Добавить фильтр")}
            className="rounded-full bg-accent-strong"
          >
            <Plus aria-hidden />
          </TooltipIconButton>
        }
      />
      <PopoverContent
        // Beside the panel, whose chips it adds to.
        anchor={() => trigger.current?.closest("[data-slot=popover-content]") ?? null}
        side="left"
        align="start"
        alignOffset={40}
        aria-label={t("Добавить фильтр")}
        className="w-64 gap-0 p-2"
      >
        <ConditionSteps {...props} onAdd={add} />
      </PopoverContent>
    </Popover>
  );
}

/**
 * Shows the list of targets or the form for the chosen one, depending on whether there is a draft.
 */
function ConditionSteps({ filterOptions, hasMentions, onAdd }: AddFilterConditionProps) {
  const { t } = useI18n();
  // Going back sets this to null again, which throws away the operator, the values and the typed
  // text together.
  const [draft, setDraft] = useState<ConditionDraft | null>(null);
  // Leaves out fields that couldn't be used: mentions when the service can't look for them, and
  // status when there are no statuses to pick from. With neither, five of the seven fields remain.
  const fields = FIELDS.filter(
    (field) =>
      (field !== "mentioned" || hasMentions) && (field !== "status" || filterOptions.statuses.length > 0),
  );
  if (!draft) {
    return (
      <TargetList
        targets={filterTargets(fields, filterOptions)}
        onChoose={(target) => setDraft(newConditionDraft("popover", target))}
      />
    );
  }

  // Merges into the draft of the current render, so two calls in a row would lose the first patch.
  // Fields that change together must go into one patch, as operator and values do for a deadline.
  const change = (patch: Partial<ConditionDraft>) => setDraft({ ...draft, ...patch });
  const { target, operator, values } = draft;
  // Nothing while the draft is incomplete. The same value disables the button and guards submit,
  // so the two can't disagree.
  const condition = draftToCondition(draft);
  // Serves both the form, which passes an event whose default page load must be stopped, and the
  // people list, which calls it without one.
  const submit = (event?: FormEvent) => {
    event?.preventDefault();
    if (condition) onAdd(condition);
  };
  // Deadlines choose their operator with the segmented control, yes-or-no targets have none to
  // choose, and the rest use the menu in the header. A new deadline operator keeps just the first
  // day: going from "between" with 1 and 9 May to "lte" leaves 1 May, so no unseen end day stays
  // in the draft. People get their own list, which brings its own submit button.
  return (
    <form onSubmit={submit} className="flex min-h-0 flex-col gap-2">
      <div className="flex h-8 shrink-0 items-center gap-1">
        <TooltipIconButton size="icon-sm" tooltip={t("Назад")} onClick={() => setDraft(null)}>
          <ArrowLeft aria-hidden />
        </TooltipIconButton>
        <h3 className="min-w-0 flex-1 truncate font-semibold text-sm">{target.label}</h3>
        {target.kind !== "deadline" && target.kind !== "boolean" && (
          <OperatorMenu target={target} operator={operator} onChange={(next) => change({ operator: next })} />
        )}
      </div>
      {target.kind === "deadline" && (
        <SegmentedChoice
          label={target.label}
          options={DEADLINE_OPERATORS.map(({ value, text }) => ({ value, text: t(text) }))}
          value={operator}
          onChange={(next) => change({ operator: next, values: values.slice(0, 1) })}
        />
      )}
      {target.kind === "people" ? (
        <div className="-mx-2 -mb-2 border-t">
          <ChoosePeople
            mode="many"
            autoFocus
            text={draft.typed}
            onText={(typed) => change({ typed })}
            isLoading={false}
            emptyText={t("Нет пользователей")}
            groups={[
              {
                key: "people",
                heading: "",
                items: findChoices(toPeopleChoices(filterOptions.users), draft.typed),
              },
            ]}
            chosen={toPeopleChoices(filterOptions.users, values)}
            onChosen={(chosen) => change({ values: chosen.map(({ id }) => id) })}
            submitText={t("Применить")}
            onDone={() => submit()}
          />
        </div>
      ) : (
        <>
          <ConditionValues draft={draft} onChange={change} />
          <Button
            type="submit"
            disabled={!condition}
            // The field keeps the focus: it would make a tag of what was typed, and move the button away from the press.
            onMouseDown={(event) => event.preventDefault()}
          >
            {t("Применить")}
          </Button>
        </>
      )}
    </form>
  );
}

/**
 * The deadline operators in the order of their buttons. The texts are translated during rendering,
 * by which time this constant is set, although it stands below the component that reads it.
 */
const DEADLINE_OPERATORS: { value: Operator; text: string }[] = [
  { value: "eq", text: "В дату" },
  { value: "gte", text: "После" },
  { value: "lte", text: "До" },
  { value: "between", text: "Между" },
];

/**
 * The first step: one button for each target, in the order given. Choosing one passes the whole
 * target on, since the draft is built from it.
 */
function TargetList({
  targets,
  onChoose,
}: {
  targets: readonly FilterTarget[];
  onChoose: (target: FilterTarget) => void;
}) {
  const { t } = useI18n();
  return (
    <>
      <h3 className="px-2 py-1.5 font-medium text-muted-foreground text-xs">{t("Фильтр по")}</h3>
      <ul>
        {targets.map((target) => {
          // A disabled target keeps its row, so one can see that it exists. The hint sits on the
          // list item because the disabled button ignores the pointer and wouldn't show a title.
          const { key, label, icon: Icon, isDisabled } = target;
          return (
            <li key={key} title={isDisabled ? t(DISABLED_HINT) : undefined}>
              <button
                type="button"
                disabled={isDisabled}
                onClick={() => onChoose(target)}
                className="flex h-8 w-full items-center gap-2 rounded-md px-2 text-start text-sm outline-none hover:bg-accent focus-visible:focus-ring-inside disabled:pointer-events-none disabled:opacity-45"
              >
                <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
                <span className="truncate">{label}</span>
              </button>
            </li>
          );
        })}
      </ul>
    </>
  );
}

/**
 * Names for operators on targets other than text. The map is partial, so an operator missing here
 * compiles and shows an empty label; one that operatorsOf newly returns needs an entry as well.
 */
const SET_OPERATORS: Partial<Record<Operator, string>> = {
  one_of: "один из",
  not_one_of: "не один из",
  eq: "равно",
  not_eq: "не равно",
};
/**
 * For text the same operators are worded as a search: "eq" reads as "contains", not as "equals".
 */
const TITLE_OPERATORS: typeof SET_OPERATORS = { eq: "содержит", not_eq: "не содержит" };

interface OperatorMenuProps {
  target: FilterTarget;
  operator: Operator;
  onChange: (operator: Operator) => void;
}

/**
 * Shows the current operator and offers those that operatorsOf gives for the target. A choice
 * changes the operator alone; the values already picked stay in the draft.
 */
function OperatorMenu({ target, operator, onChange }: OperatorMenuProps) {
  const { t } = useI18n();
  // Decided by the target's key, not its kind, so other targets with typed text keep the wording
  // of equality.
  const texts = target.key === "text" ? TITLE_OPERATORS : SET_OPERATORS;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger className="flex h-7 shrink-0 items-center gap-1 rounded-md px-2 text-muted-foreground text-ui outline-none hover:bg-accent focus-visible:focus-ring">
        {t(texts[operator] ?? "")}
        <ChevronDown aria-hidden className="size-3.5" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuRadioGroup value={operator} onValueChange={onChange}>
          {operatorsOf(target).map((other) => (
            <DropdownMenuRadioItem key={other} value={other} closeOnClick>
              {t(texts[other] ?? "")}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
