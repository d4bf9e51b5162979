/*
 * Picks team members as the value of a custom field, one for the USER type and several otherwise.
 * Stored ids are matched against the team's users, the picker edits a list of these, and onSave
 * gets wire ids back. A single choice is saved as soon as it is made. Several are ticked first and
 * saved together, merged with what has changed in the stored value meanwhile.
 */
import { useMemo, useRef, useState } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamMember } from "@/entities/team-overview/records";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { ChoiceAvatar } from "@/features/choose-people/ChoiceAvatar";
import { ChoosePeople } from "@/features/choose-people/ChoosePeople";
import { type Choice, findChoices } from "@/features/choose-people/choices";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeList } from "@/shared/lib/merge/mergeList";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { normalizeWireId, toWireId } from "@/shared/lib/wire/wireId";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import type { FieldEditorProps } from "./CustomFieldEditor";
import { isNumericId, wireIdList } from "./customFieldValues";
import { BESIDE_LIST } from "./FieldRow";

/**
 * One shared array, so that the memo below isn't recomputed at each render while there are no
 * users yet.
 */
const NOBODY: TeamMember[] = [];
const toWireIds = (people: readonly Choice[]) => people.map(({ id }) => toWireId(id));

/** One person, or several, of the workspace. */
export function PeopleFieldEditor({ field, value, onSave, disabled }: FieldEditorProps) {
  const { t } = useI18n();
  const users =
    useTeamOverviewSelect(
      useThreadData(({ place }) => place.teamId),
      selectTeamUsers,
    ).data ?? NOBODY;
  const people = useMemo(
    () => users.map(({ id, name, avatarUrl = null }): Choice => ({ kind: "user", id, name, avatarUrl })),
    [users],
  );
  const isMobile = useIsMobileLayout();
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [text, setText] = useState("");
  const isOne = field.type === "USER";
  // A single value becomes a list of one, so the lookup below serves both kinds.
  const ids = isOne ? [normalizeWireId(value)] : wireIdList(value);
  // Follows the order of the team, not that of the stored value, and an id that no user has is
  // left out.
  const stored = people.filter(({ id }) => ids.includes(id));
  // The base and the result of the user's ticks, to be merged with stored. Both are replaced
  // together: say A was stored at opening and somebody has added C since. Unticking C gives mine
  // [A]; with the base still [A] that would look like no change and C would come back, so onChosen
  // moves the base on to [A, C].
  const [edit, setEdit] = useState<Record<"before" | "mine", readonly Choice[]>>({ before: [], mine: [] });
  // Also whom others have added since the list was opened.
  const ticked = mergeList(edit.before, edit.mine, stored, ({ id }) => id);

  // The service keeps several people by number alone.
  const isPending = !isOne && people.some(({ id }) => !isNumericId(id));
  // Closes before the answer comes. A rejection is swallowed here so that it doesn't go unhandled;
  // CustomFieldRow drops the unsaved value by itself.
  const save = (...change: Parameters<typeof onSave>) => {
    setOpen(false);
    void onSave(...change).catch(() => {});
  };
  const saveTicked = () => {
    // Order doesn't count. With equal lengths a member must differ: [A, C] against a stored [A, B]
    // is a change, since C isn't among the ids.
    const isChanged = ticked.length !== stored.length || ticked.some(({ id }) => !ids.includes(id));
    if (isChanged) save(toWireIds(ticked), toWireIds(stored));
    else setOpen(false);
  };
  const list = {
    text,
    onText: setText,
    isLoading: false,
    groups: [{ key: "people", heading: "", items: findChoices(people, text) }],
  };
  return (
    <Popover
      open={isOpen}
      onOpenChange={(opens, { reason }) => {
        setOpen(opens);
        if (!opens) {
          // Closing for a reason other than Escape saves the ticks. Escape drops them, since the
          // next opening starts again from stored.
          if (!isOne && reason !== "escape-key") saveTicked();
          return;
        }
        setText("");
        setEdit({ before: stored, mine: stored });
      }}
    >
      <PopoverTrigger
        ref={trigger}
        disabled={disabled || isPending}
        title={isPending ? t("Выбор нескольких людей появится после обновления сервера") : undefined}
        aria-label={`${field.name}: ${stored.map(({ name }) => name).join(", ") || "—"}`}
        className="-ms-2 flex min-h-8 min-w-0 flex-1 flex-wrap items-center gap-x-2.5 gap-y-1 rounded-lg border border-transparent px-2 text-start outline-none enabled:hover:border-input focus-visible:focus-field data-popup-open:focus-field"
      >
        {stored.length === 0 && <span className="text-faint-foreground">—</span>}
        {stored.map((person) => (
          <span key={person.id} className="flex min-w-0 items-center gap-1.5">
            <ChoiceAvatar choice={person} size="xs" />
            <span className="truncate">{person.name}</span>
          </span>
        ))}
      </PopoverTrigger>
      <PopoverContent
        {...(!isMobile && BESIDE_LIST)}
        anchor={isMobile ? trigger : () => trigger.current?.closest("[data-slot=field-row]") ?? null}
        aria-label={field.name}
        className="overflow-hidden p-0"
      >
        {isOne ? (
          <ChoosePeople
            {...list}
            mode="one"
            chosen={stored}
            onChosen={([next]) => save(next ? toWireId(next.id) : null)}
          />
        ) : (
          <ChoosePeople
            {...list}
            mode="many"
            chosen={ticked}
            onChosen={(mine) => setEdit({ before: stored, mine })}
            submitText={t("Сохранить")}
            onDone={saveTicked}
          />
        )}
      </PopoverContent>
    </Popover>
  );
}
