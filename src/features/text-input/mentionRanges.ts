import type { MentionEntity } from "@/entities/drafts/records";
import type { MentionResolver } from "@/entities/messages/mentionIdentity";
import {
  bracketMentionAt,
  formatMentionText,
  mentionEntityLabel,
  mentionToken,
  toFieldText,
} from "@/entities/messages/text";
import { commonEnds } from "@/shared/lib/text/commonEnds";
import { foldText } from "@/shared/lib/text/foldText";
import type { MentionCandidate } from "./composerText";
import type { FormatResult, TextRange } from "./formatting";

/** The mentions of a visible text, in its order; no two of them overlap. */
type Mentions = readonly MentionEntity[];

export interface MentionedText {
  text: string;
  mentions: MentionEntity[];
}

const WORD_CHARACTER = /[\p{L}\p{Nd}_]/u;

const byStart = (a: TextRange, b: TextRange) => a.start - b.start;
const shift = <Range extends TextRange>(range: Range, by: number): Range =>
  by === 0 ? range : { ...range, start: range.start + by, end: range.end + by };

/** For a mention whose text begins at `start`. */
export function mentionAt(
  { entityType, id, label }: Pick<MentionEntity, "entityType" | "id" | "label">,
  start = 0,
): MentionEntity {
  const end = start + formatMentionText(label, entityType).length;
  return { entityType, id, label, start, end, token: "" };
}

/** New mentions are given by their place in the inserted text. */
export function replaceRangeWithMentions(
  text: string,
  mentions: Mentions,
  { start: from, end: to }: TextRange,
  inserted: string,
  added: Mentions = [],
): MentionedText & { caret: number } {
  const growth = inserted.length - (to - from);
  const kept = mentions
    .filter(({ start, end }) => end <= from || start >= to)
    .map((mention) => (mention.start >= to ? shift(mention, growth) : mention));
  return {
    text: text.slice(0, from) + inserted + text.slice(to),
    mentions: [...kept, ...added.map((mention) => shift(mention, from))].sort(byStart),
    caret: from + inserted.length,
  };
}

/** A mention that was typed into is only words from then on. */
export function remapMentionsAfterEdit<Range extends TextRange>(
  oldText: string,
  newText: string,
  mentions: readonly Range[],
  caret: number,
): Range[] {
  if (mentions.length === 0 || oldText === newText) return [...mentions];
  // An "@" typed before "@Анна" is the new one, though the old text began with one too.
  const behindCaret = newText.slice(caret);
  const longestStart = oldText.endsWith(behindCaret)
    ? Math.min(oldText.length, newText.length) - behindCaret.length
    : undefined;
  const { start, end } = commonEnds(oldText, newText, longestStart);
  const changedEnd = oldText.length - end;
  return mentions.flatMap((mention) => {
    if (mention.end <= start) return mention;
    return mention.start >= changedEnd ? shift(mention, newText.length - oldText.length) : [];
  });
}

export function remapMentionsAfterFormat(
  mentions: Mentions,
  oldLength: number,
  { text, replacedRange, retainedRange, mapIndex }: FormatResult,
): MentionEntity[] {
  return mentions.flatMap((mention) => {
    if (mention.end <= replacedRange.start) return mention;
    if (mention.start >= replacedRange.end) return shift(mention, text.length - oldLength);
    if (mention.start < replacedRange.start || mention.end > replacedRange.end) return [];
    return mapIndex
      ? { ...mention, start: mapIndex(mention.start), end: mapIndex(mention.end) }
      : shift(mention, retainedRange.start - replacedRange.start);
  });
}

/** Tokens become what a reader sees. Whatever is no valid token stays as it is. */
export function deserializeMentionText(
  wireText: string,
  resolveMention: MentionResolver["resolveMention"],
): MentionedText {
  const stored = toFieldText(wireText);
  const mentions: MentionEntity[] = [];
  let text = "";
  let plainStart = 0;
  for (const { index } of stored.matchAll(/[@[](?=\[)/g)) {
    const mention = bracketMentionAt(stored, index);
    if (!mention) continue;
    text += stored.slice(plainStart, index);
    plainStart = index + mention.token.length;
    const { entityType, id, token } = mention;
    const label = resolveMention(entityType, id).label || mentionEntityLabel(entityType);
    mentions.push({ ...mentionAt({ entityType, id, label }, text.length), token });
    text += formatMentionText(label, entityType);
  }
  return { text: text + stored.slice(plainStart), mentions };
}

type Named = Pick<MentionCandidate, "id" | "entityType" | "name">;

/** Whatever language the client speaks. */
export const NAMES_OF_EVERYONE = ["all", "все"];

export const underEachName = (people: readonly Named[]): Named[] =>
  people.flatMap((person) =>
    person.entityType === "all" ? NAMES_OF_EVERYONE.map((name) => ({ ...person, name })) : person,
  );

/** Whose names stand there: "Артем" is Артём only where nobody is written with that very letter. */
export function bearersAt(text: string, start: number, people: readonly Named[]): Named[] {
  const isNamed = (fold: (text: string) => string) => (person: Named) => {
    const name = person.name.trim();
    return fold(text.slice(start, start + name.length)) === fold(name);
  };
  const bearers = people.filter(isNamed(foldText));
  const exact = bearers.filter(isNamed((name) => name.toLowerCase()));
  return exact.length > 0 ? exact : bearers;
}

/** "@" and a name that only one candidate bears, as in text that was copied from a message. */
export function findPlainTextMentions(
  text: string,
  mentions: Mentions,
  candidates: readonly Named[],
): MentionEntity[] {
  if (!text.includes("@") || candidates.length === 0) return [...mentions];
  const namesakes = new Map<string, Named[]>();
  for (const candidate of underEachName(candidates)) {
    const name = foldText(candidate.name.trim());
    const known = namesakes.get(name) ?? [];
    const isKnown = known.some(
      ({ id, entityType }) => id === candidate.id && entityType === candidate.entityType,
    );
    if (name && !isKnown) namesakes.set(name, [...known, candidate]);
  }
  const names = [...namesakes].sort(([a], [b]) => b.length - a.length);
  const folded = foldText(text);

  const found: MentionEntity[] = [];
  let searchedTo = 0;
  for (const { index: start } of text.matchAll(/@/g)) {
    const isTaken = start < searchedTo || mentions.some((known) => start >= known.start && start < known.end);
    if (isTaken || isWordAt(text, start - 1) || isInsideLink(text, start)) continue;
    const nameStart = start + 1;
    const named = names.find(
      ([name]) => folded.startsWith(name, nameStart) && !isWordAt(text, nameStart + name.length),
    );
    if (!named) continue;
    const [name, people] = named;
    const [bearer, ...others] = bearersAt(text, nameStart, people);
    // Nor is somebody meant whose name only begins like that of these two.
    if (!bearer || others.length > 0) continue;
    const { entityType, id } = bearer;
    const end = nameStart + name.length;
    const label = text.slice(nameStart, end);
    found.push({ entityType, id, label, start, end, token: mentionToken(entityType, id) });
    searchedTo = end;
  }
  return [...mentions, ...found].sort(byStart);
}

export function trimWithMentions(text: string, mentions: Mentions): MentionedText {
  const trimmed = text.trim();
  const cut = text.length - text.trimStart().length;
  return {
    text: trimmed,
    mentions: mentions
      .map((mention) => shift(mention, -cut))
      .filter(({ start, end }) => start >= 0 && end <= trimmed.length),
  };
}

export function expandSelectionOverMentions(selection: TextRange, mentions: Mentions): TextRange {
  let { start, end } = selection;
  for (const mention of mentions) {
    const holdsCaret = start === end && start > mention.start && start < mention.end;
    if (!holdsCaret && !(start < end && start < mention.end && end > mention.start)) continue;
    start = Math.min(start, mention.start);
    end = Math.max(end, mention.end);
  }
  return { start, end };
}

/** Also at its edges. */
export function rangeTouchesMention({ start, end }: TextRange, mentions: Mentions): boolean {
  return mentions.some(
    (mention) =>
      (start >= mention.start && start < mention.end) ||
      (end > mention.start && end <= mention.end) ||
      (start <= mention.start && end >= mention.end),
  );
}

/** Letters outside of the first plane take two places. */
export function isWordAt(text: string, index: number): boolean {
  const at = /[\uDC00-\uDFFF]/.test(text.charAt(index)) ? index - 1 : index;
  return index >= 0 && WORD_CHARACTER.test(String.fromCodePoint(text.codePointAt(at) ?? 0));
}

/** Whether an address has begun in the same word. */
export function isInsideLink(text: string, index: number): boolean {
  let start = index;
  while (start > 0 && !/\s/.test(text.charAt(start - 1))) start--;
  return /https?:\/\/|www\./i.test(text.slice(start, index + 1));
}
