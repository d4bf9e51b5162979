import { ArrowRight, UsersRound } from "lucide-react";
import type { ComponentProps, KeyboardEvent, ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Badge } from "@/shared/ui/Badge";
import { Checkbox } from "@/shared/ui/Checkbox";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { ChatPickerEmptyState } from "@/shared/ui/pickers/ChatPickerEmptyState";
import { chatPickerRowKey } from "@/shared/ui/pickers/ChatPickerRow";
import { ChatPickerSearchField } from "@/shared/ui/pickers/ChatPickerSearchField";
import { ChatPickerSectionHeader } from "@/shared/ui/pickers/ChatPickerSectionHeader";
import { ChatPickerSkeleton } from "@/shared/ui/pickers/ChatPickerSkeleton";
import { moveThroughRows } from "@/shared/ui/pickers/moveThroughRows";
import { ChoiceAvatar } from "./ChoiceAvatar";
import { ChosenChip } from "./ChosenChip";
import { type Choice, isChosen, type PeopleListProps, toggleChoice } from "./choices";
import { useScrollFollowingRows } from "./useScrollFollowingRows";

type Ticks = Pick<PeopleListProps, "chosen" | "onChosen">;

/** Without `onChosen` one can only write to somebody. */
export interface WriteOrTickListProps extends Omit<PeopleListProps, keyof Ticks>, Partial<Ticks> {
  mode: "writeOrTick";
  /** A click on somebody while nobody is ticked; without it each click ticks. */
  onWrite?(choice: Choice): void;
  searchField: Pick<ComponentProps<typeof ChatPickerSearchField>, "placeholder" | "ariaLabel" | "inputRef">;
  /** Stands between those who are ticked and the list. */
  children?: ReactNode;
}

export function WriteOrTickList({
  text,
  onText,
  isLoading,
  groups,
  chosen = NOBODY,
  onChosen,
  onWrite,
  searchField,
  children,
}: WriteOrTickListProps) {
  const list = useScrollFollowingRows(text);
  const isTicking = chosen.length > 0 || !onWrite;
  const shownGroups = groups
    .map((group) => ({ ...group, items: isTicking ? group.items.filter(mayJoin) : group.items }))
    .filter(({ items }) => items.length > 0);

  const toggle = (choice: Choice) => {
    // Whoever was searched for is found.
    if (!isChosen(chosen, choice)) onText("");
    onChosen?.(toggleChoice(chosen, choice));
  };
  /** What stands in the field means somebody who is still to be ticked: the key must not send the form without him. */
  const tickFound = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // A tick empties the field, and the key may still be held.
    if (!event.repeat && !text.trim()) return;
    event.preventDefault();
    if (event.repeat) return;
    const found = groups.flatMap(({ items }) => items).filter((one) => mayJoin(one) && !one.isBlocked);
    const next = found.find((one) => !isChosen(chosen, one));
    if (next) (onChosen ? toggle : onWrite)?.(next);
    else if (found.length > 0) onText("");
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the fields and rows in it
    <div onKeyDown={moveThroughRows} className="flex min-h-0 flex-1 flex-col">
      <div className="flex shrink-0 flex-col gap-2 px-4 pt-3 pb-2">
        <ChatPickerSearchField
          {...searchField}
          value={text}
          onChange={onText}
          onKeyDown={tickFound}
          showEnterHint={false}
        />
        {chosen.length > 0 && (
          <div className="flex max-h-24 flex-wrap gap-1.5 overflow-y-auto">
            {chosen.map((choice) => (
              <ChosenChip key={chatPickerRowKey(choice)} choice={choice} onRemove={() => toggle(choice)} />
            ))}
          </div>
        )}
        {children}
      </div>
      <div ref={list} className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        {shownGroups.length === 0 &&
          (isLoading ? (
            <ChatPickerSkeleton />
          ) : (
            <ChatPickerEmptyState query={text.trim()} variant={onWrite ? "personal" : "group"} />
          ))}
        {shownGroups.map(({ key, heading, icon = UsersRound, note, items }) => (
          <section key={key} aria-label={heading}>
            <ChatPickerSectionHeader
              icon={icon}
              title={heading}
              count={items.length}
              accent={items[0]?.kind === "agent"}
            />
            {note && <p className="px-3 pb-1 text-faint-foreground text-tiny">{note}</p>}
            <ul>
              {items.map((choice) => (
                <WriteOrTickRow
                  key={chatPickerRowKey(choice)}
                  choice={choice}
                  isTicked={isChosen(chosen, choice)}
                  canTick={onChosen !== undefined && mayJoin(choice)}
                  isTicking={isTicking}
                  onClick={() => (isTicking ? toggle(choice) : onWrite?.(choice))}
                  onToggle={() => toggle(choice)}
                />
              ))}
            </ul>
          </section>
        ))}
      </div>
    </div>
  );
}

const NOBODY: readonly Choice[] = [];

const mayJoin = ({ kind }: Choice) => kind !== "contact";

interface WriteOrTickRowProps {
  choice: Choice;
  canTick: boolean;
  isTicked: boolean;
  isTicking: boolean;
  onClick: () => void;
  onToggle: () => void;
}

function WriteOrTickRow({ choice, canTick, isTicked, isTicking, onClick, onToggle }: WriteOrTickRowProps) {
  const { t } = useI18n();
  const { name, hasChat = false, isBlocked = false } = choice;
  const isOff = isBlocked && (isTicking || !hasChat);
  const note = isBlocked ? t("Написать нельзя") : choice.note;
  return (
    <li
      className={mergeClassNames(
        "flex min-h-12 items-center rounded-xl [contain-intrinsic-size:auto_48px] [content-visibility:auto] has-focus-visible:bg-accent hover:bg-accent",
        canTick && "ps-3",
      )}
    >
      {canTick && (
        <Checkbox
          aria-label={t("Отметить {{name}}", { name })}
          checked={isTicked}
          disabled={isBlocked}
          onCheckedChange={onToggle}
        />
      )}
      <button
        type="button"
        data-picker-row
        disabled={isOff}
        onClick={onClick}
        className={mergeClassNames(
          "flex min-h-12 min-w-0 flex-1 items-center gap-3 rounded-xl px-3 py-1.5 text-start outline-none -outline-offset-3 focus-visible:focus-field",
          isOff && "opacity-60",
        )}
      >
        <ChoiceAvatar choice={choice} size="md" />
        <span className="min-w-0 flex-1">
          <bdi className="block truncate font-medium text-sm">{name}</bdi>
          {note && <span className="block truncate text-muted-foreground text-xs">{note}</span>}
        </span>
        {!isTicking && hasChat && <Badge variant="secondary">{t("Открыт")}</Badge>}
        {!isTicking && !isOff && <ArrowRight aria-hidden className="size-4 text-faint-foreground" />}
      </button>
    </li>
  );
}
