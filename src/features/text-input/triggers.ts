import type { MentionEntity } from "@/entities/drafts/records";
import type { SlashCategory } from "./composerText";
import type { TextRange } from "./formatting";
import { isInsideLink, isWordAt, rangeTouchesMention } from "./mentionRanges";

interface TriggerPlace {
  /** Where its sign stands. */
  triggerIndex: number;
  caretIndex: number;
  /** What was typed behind the sign. */
  query: string;
}

export type MentionTrigger = TriggerPlace &
  ({ kind: "mention" | "document" } | { kind: "slash"; level: 1 | 2; category?: SlashCategory });

type Mentions = readonly MentionEntity[];

const STOP_CHARACTER = /[\s")\]},:;!?]/;
/** Whether the character ends what was typed behind a sign. */
export const endsQuery = (character: string) => STOP_CHARACTER.test(character);
/** Behind anything else a slash belongs to a face or a number, as in ":/" and "100 %/", and Enter is to send it. */
const BEFORE_SLASH = /^$|[\s([{"'«„“‘]/;

/** The sign nearest to the caret that asks for suggestions; none inside of code, links, words and mentions. */
export function detectActiveTrigger(
  text: string,
  selection: TextRange,
  mentions: Mentions,
): MentionTrigger | null {
  const { start: caret, end } = selection;
  if (caret !== end) return null;
  const found = [findMention(text, caret), findDocument(text, caret), findSlash(text, caret)].filter(
    (trigger) =>
      trigger !== null && !rangeTouchesMention({ start: trigger.triggerIndex, end: caret }, mentions),
  );
  const nearest = found.reduce(
    (best, trigger) => (!best || (trigger && trigger.triggerIndex > best.triggerIndex) ? trigger : best),
    null,
  );
  // The walk over the whole text comes last, so that ordinary typing never pays for it.
  return nearest && !isInsideCode(text, caret) ? nearest : null;
}

function findMention(text: string, caret: number): MentionTrigger | null {
  for (let index = caret - 1; index >= 0; index--) {
    const character = text.charAt(index);
    if (STOP_CHARACTER.test(character)) return null;
    if (character !== "@" || isWordAt(text, index - 1)) continue;
    if (isInsideLink(text, index)) return null;
    const query = text.slice(index + 1, caret);
    return query.includes("@") ? null : { kind: "mention", triggerIndex: index, caretIndex: caret, query };
  }
  return null;
}

function findDocument(text: string, caret: number): MentionTrigger | null {
  if (caret < 2) return null;
  const lineStart = text.lastIndexOf("\n", caret - 1) + 1;
  let index = text.lastIndexOf("[[", caret - 2);
  while (index >= lineStart && isWordAt(text, index - 1)) index = text.lastIndexOf("[[", index - 1);
  if (index < lineStart) return null;
  const query = text.slice(index + 2, caret);
  return /\]\]|\r/.test(query) ? null : { kind: "document", triggerIndex: index, caretIndex: caret, query };
}

function findSlash(text: string, caret: number): MentionTrigger | null {
  for (let index = caret - 1; index >= 0; index--) {
    const character = text.charAt(index);
    if (STOP_CHARACTER.test(character)) return null;
    if (character !== "/" || !BEFORE_SLASH.test(text.charAt(index - 1))) continue;
    if (isInsideLink(text, index)) continue;
    const query = text.slice(index + 1, caret);
    return query.includes("/")
      ? null
      : { kind: "slash", level: 1, triggerIndex: index, caretIndex: caret, query };
  }
  return null;
}

function isInsideCode(text: string, offset: number): boolean {
  let isInline = false;
  let isFenced = false;
  // Only backticks matter, and most texts have none.
  let index = text.indexOf("`");
  while (index >= 0 && index < offset) {
    let next = index + 1;
    if (!isEscapedAt(text, index)) {
      if (!isInline && text.startsWith("```", index)) {
        isFenced = !isFenced;
        next = index + 3;
      } else if (!isFenced) {
        const isApostrophe = isWordAt(text, index - 1) && isWordAt(text, index + 1);
        isInline = !isInline && !isApostrophe;
      }
    }
    index = text.indexOf("`", next);
  }
  return isInline || isFenced;
}

function isEscapedAt(text: string, index: number): boolean {
  let start = index;
  while (text.charAt(start - 1) === "\\") start--;
  return (index - start) % 2 === 1;
}
