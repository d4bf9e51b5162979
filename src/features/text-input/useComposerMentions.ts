import { type ClipboardEvent, type KeyboardEvent, useEffect, useLayoutEffect, useMemo, useRef } from "react";
import { useStore } from "zustand";
import {
  threadMentionCommitBreadcrumb,
  threadMentionPopupBreadcrumb,
} from "@/shared/lib/diagnostics/threadBreadcrumbs";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import type { MentionCandidate, SlashItem } from "./composerText";
import type { TextField } from "./fieldText";
import { type MentionedTextStore, reportRead } from "./mentionedText";
import { deserializeMentionText, findPlainTextMentions } from "./mentionRanges";
import { readPastedText } from "./pastedText";
import { listSuggestions } from "./suggestions";
import { historyStepOf } from "./textHistory";
import type { MentionSources } from "./useMentionSources";

const MENTION_LIST_ID = "thread-composer-mentions";
const SLASH_LIST_ID = "thread-composer-slash";

/**
 * The text of a composer, its mentions, and the lists that offer more of them while one types; not where the other side
 * would read them as code.
 */
export function useComposerMentions(
  mentionedText: MentionedTextStore,
  sources: MentionSources,
  canMention = true,
) {
  const { text, mentions, selection, activeIndex, focusRequest, ...typed } = useStore(mentionedText.store);
  const trigger = canMention ? typed.trigger : null;
  const suggestions = useMemo(() => listSuggestions(trigger, sources), [trigger, sources]);
  const { mentionCandidates, slashItems } = suggestions;
  const isSlashOpen = trigger?.kind === "slash";
  const isMentionOpen = trigger !== null && !isSlashOpen;

  // At once: the next key must not reach the field with the caret at its end.
  useLayoutEffect(() => {
    focusRequest?.field.focus();
    focusRequest?.field.setSelectionRange(focusRequest.selection.start, focusRequest.selection.end);
  }, [focusRequest]);
  usePopupBreadcrumbs(isMentionOpen, trigger?.query.length ?? 0, mentionCandidates.length);

  const selectMentionCandidate = useStableCallback(
    (
      { entityType, id, name }: MentionCandidate,
      index: number,
      source: "keyboard" | "mouse",
      field?: TextField | null,
    ) => {
      if (!isMentionOpen) return;
      mentionedText.choose({ entityType, id, label: name }, field);
      const { length: queryLength } = trigger.query;
      threadMentionCommitBreadcrumb({ source, rank: index + 1, queryLength, entityType });
    },
  );

  const selectSlashItem = useStableCallback((item: SlashItem, field?: TextField | null) => {
    if (!isSlashOpen) return;
    if (item.kind === "category") mentionedText.openSlashCategory(item.id);
    else mentionedText.choose({ entityType: item.kind, id: item.id, label: item.label }, field);
  });

  /** True: the key has done its work. */
  const handleComposerKeyDown = useStableCallback((event: KeyboardEvent<TextField>) => {
    const isConsumed = isSlashOpen ? handleSlashKey(event) : isMentionOpen && handleMentionKey(event);
    if (!isConsumed && !removesMention(event) && !stepsInHistory(event)) return false;
    event.preventDefault();
    return true;
  });

  function handleSlashKey({ key, currentTarget }: KeyboardEvent<TextField>): boolean {
    const item = slashItems[activeIndex];
    const isRoot = trigger?.kind === "slash" && trigger.level === 1;
    switch (key) {
      case "ArrowDown":
      case "ArrowUp":
        return moveHighlight(key, slashItems.length);
      case "ArrowRight":
        if (!isRoot || item?.kind !== "category") return false;
        mentionedText.openSlashCategory(item.id);
        return true;
      case "ArrowLeft":
        if (!isRoot) mentionedText.openSlashCategory(undefined);
        return !isRoot;
      case "Enter":
      case "Tab":
        if (item) selectSlashItem(item, currentTarget);
        // Only on the first level may it be a message: on the second, "/смета" is what is looked for.
        return item !== undefined || !isRoot;
      case "Escape":
        if (isRoot) mentionedText.refuse();
        else mentionedText.openSlashCategory(undefined);
        return true;
      default:
        return false;
    }
  }

  function handleMentionKey({ key, currentTarget }: KeyboardEvent<TextField>): boolean {
    const candidate = mentionCandidates[activeIndex];
    switch (key) {
      case "ArrowDown":
      case "ArrowUp":
        return moveHighlight(key, mentionCandidates.length);
      case "Enter":
      case "Tab":
        if (candidate) selectMentionCandidate(candidate, activeIndex, "keyboard", currentTarget);
        return candidate !== undefined;
      case "Escape":
        mentionedText.refuse();
        return true;
      default:
        return false;
    }
  }

  function moveHighlight(key: "ArrowDown" | "ArrowUp", count: number): boolean {
    if (count === 0) return false;
    const next = key === "ArrowDown" ? activeIndex + 1 : Math.max(activeIndex, 0) + count - 1;
    mentionedText.highlight(next % count);
    return true;
  }

  const removesMention = ({ key, currentTarget }: KeyboardEvent<TextField>) =>
    (key === "Backspace" || key === "Delete") && mentionedText.removeMention(key, currentTarget);

  function stepsInHistory(event: KeyboardEvent<TextField>): boolean {
    const direction = historyStepOf(event);
    if (direction) mentionedText.stepInHistory(direction, event.currentTarget);
    return direction !== undefined;
  }

  /** False: the text is pasted as it is. */
  const handleComposerPaste = useStableCallback((event: ClipboardEvent<TextField>) => {
    const copied = event.clipboardData.getData("text/plain");
    if (!copied) return false;
    const { value, selectionStart, selectionEnd } = event.currentTarget;
    const range = { start: selectionStart ?? value.length, end: selectionEnd ?? value.length };
    const pasted = readPastedText(copied, event.clipboardData.getData("text/html"), value, range);
    const read = deserializeMentionText(pasted, sources.resolveMention);
    const people = canMention ? sources.getUserMentionCandidates("") : [];
    const found = findPlainTextMentions(read.text, read.mentions, people);
    if (found.length === 0 && pasted === copied) return false;
    event.preventDefault();
    mentionedText.paste({ text: read.text, mentions: found }, event.currentTarget);
    reportRead("paste", found);
    return true;
  });

  const optionId = (isOpen: boolean, listId: string, items: readonly unknown[]) =>
    isOpen && items[activeIndex] ? `${listId}-option-${activeIndex}` : undefined;

  return {
    ...suggestions,
    written: mentionedText,
    composerText: text,
    mentionEntities: mentions,
    mentionSelection: selection,

    mentionListId: MENTION_LIST_ID,
    mentionQuery: isMentionOpen ? trigger.query : "",
    activeMentionIndex: isMentionOpen ? activeIndex : 0,
    activeMentionOptionId: optionId(isMentionOpen, MENTION_LIST_ID, mentionCandidates),
    isMentionOpen,

    slashListId: SLASH_LIST_ID,
    slashLevel: isSlashOpen ? trigger.level : 1,
    slashCategory: isSlashOpen ? trigger.category : undefined,
    activeSlashIndex: isSlashOpen ? activeIndex : 0,
    activeSlashOptionId: optionId(isSlashOpen, SLASH_LIST_ID, slashItems),
    isSlashOpen,

    selectMentionCandidate,
    selectSlashItem,
    handleComposerKeyDown,
    handleComposerPaste,
  };
}

function usePopupBreadcrumbs(isOpen: boolean, queryLength: number, candidateCount: number) {
  const last = useRef({ isOpen: false, data: { queryLength: 0, candidateCount: 0 } });
  useEffect(() => {
    const { isOpen: wasOpen, data } = last.current;
    const next = isOpen ? { queryLength, candidateCount } : data;
    last.current = { isOpen, data: next };
    if (isOpen !== wasOpen) threadMentionPopupBreadcrumb(isOpen ? "open" : "close", next);
  }, [isOpen, queryLength, candidateCount]);
}
