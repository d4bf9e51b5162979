import { type KeyboardEvent, useId, useMemo, useRef, useState } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import {
  type ForwardComment,
  forwardCommentMentionQuery,
  type MentionPerson,
  mentionInComment,
  suggestForwardMentions,
} from "@/features/forward/commentMentions";
import { remapMentionsAfterEdit } from "@/features/text-input/mentionRanges";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Textarea } from "@/shared/ui/Textarea";

interface ForwardCommentInputProps {
  teamId: string;
  value: ForwardComment;
  onChange: (comment: ForwardComment) => void;
}

/** What the forwarder adds in his own words; "@" offers the people of the workspace. */
export function ForwardCommentInput({ teamId, value, onChange }: ForwardCommentInputProps) {
  const { t } = useI18n();
  const people = useOthers(teamId);
  const listId = useId();
  const field = useRef<HTMLTextAreaElement>(null);
  const [caret, setCaret] = useState(0);
  const [activeIndex, setActiveIndex] = useState(0);
  /** Where Escape has hidden the list. */
  const [closedAt, setClosedAt] = useState<number | null>(null);

  const query = caret === closedAt ? null : forwardCommentMentionQuery(value.text.slice(0, caret));
  const suggestions = query === null ? [] : suggestForwardMentions(people, query);
  const follow = ({ currentTarget }: { currentTarget: HTMLTextAreaElement }) => {
    const { selectionStart } = currentTarget;
    if (selectionStart === caret) return;
    setCaret(selectionStart);
    setClosedAt(null);
  };

  const pick = (person: MentionPerson) => {
    const { caret: next, ...comment } = mentionInComment(value, caret, person);
    onChange(comment);
    setCaret(next);
    setActiveIndex(0);
    requestAnimationFrame(() => {
      field.current?.focus();
      field.current?.setSelectionRange(next, next);
    });
  };

  const keys: Record<string, () => void> = {
    ArrowDown: () => setActiveIndex((activeIndex + 1) % suggestions.length),
    ArrowUp: () => setActiveIndex((activeIndex + suggestions.length - 1) % suggestions.length),
    Enter: () => suggestions[activeIndex] && pick(suggestions[activeIndex]),
    Tab: () => suggestions[activeIndex] && pick(suggestions[activeIndex]),
    Escape: () => setClosedAt(caret),
  };
  const pressKey = (event: KeyboardEvent) => {
    const act = keys[event.key];
    if (!act || suggestions.length === 0 || event.nativeEvent.isComposing) return;
    event.preventDefault();
    // The dialog would close.
    event.stopPropagation();
    act();
  };

  return (
    <div className="relative min-w-0 flex-1">
      {suggestions.length > 0 && (
        <div
          id={listId}
          role="listbox"
          aria-label={t("Упомянуть")}
          className="absolute inset-x-0 bottom-full mb-1.5 rounded-xl border border-border bg-popover p-1 shadow-popover"
        >
          {suggestions.map((person, index) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the field has the focus, and its keys move through the list
            <div
              key={person.id}
              id={`${listId}-${index}`}
              role="option"
              tabIndex={-1}
              aria-selected={index === activeIndex}
              onPointerMove={() => setActiveIndex(index)}
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => pick(person)}
              className={mergeClassNames(
                "flex h-9 cursor-default items-center gap-2 rounded-lg px-2 text-sm",
                index === activeIndex && "bg-accent",
              )}
            >
              <Avatar name={person.name} src={person.avatarUrl} size="xs" />
              <bdi className="truncate">{person.name}</bdi>
            </div>
          ))}
        </div>
      )}
      <Textarea
        ref={field}
        rows={1}
        value={value.text}
        placeholder={t("Комментарий (необязательно)")}
        aria-label={t("Комментарий к пересылке (необязательно)")}
        aria-controls={suggestions.length > 0 ? listId : undefined}
        aria-activedescendant={suggestions.length > 0 ? `${listId}-${activeIndex}` : undefined}
        onChange={({ target }) => {
          const { value: text, selectionStart } = target;
          onChange({
            text,
            mentions: remapMentionsAfterEdit(value.text, text, value.mentions, selectionStart),
          });
          setCaret(selectionStart);
          setClosedAt(null);
          setActiveIndex(0);
        }}
        onKeyDown={pressKey}
        onKeyUp={follow}
        onClick={follow}
        className="block max-h-28 min-h-control overflow-y-auto placeholder:truncate"
      />
    </div>
  );
}

function useOthers(teamId: string) {
  const { data: users } = useTeamOverviewSelect(teamId, selectTeamUsers);
  const viewerId = useViewerIn(teamId);
  return useMemo(() => (users ?? []).filter(({ id, name }) => id !== viewerId && name), [users, viewerId]);
}
