import type { MentionEntity } from "@/entities/drafts/records";
import type { MentionCandidate } from "./composerText";
import type { TextRange } from "./formatting";
import { bearersAt, isWordAt, type MentionedText, mentionAt, underEachName } from "./mentionRanges";
import type { TextVersion } from "./textHistory";
import { detectActiveTrigger } from "./triggers";

/** Whom "@" offers for what is typed behind it. */
export type OfferPeople = (query: string) => readonly Pick<MentionCandidate, "entityType" | "id" | "name">[];

/** An "@" behind which the user wants nobody. */
export interface PlainSign extends TextRange {
  /** What a message that is corrected says behind such signs: only who is named there is not to be called. */
  said?: readonly string[];
}

export const plainSignsIn = ({ text, mentions }: MentionedText): TextRange[] =>
  [...text.matchAll(/@/g)]
    .filter(({ index }) => !mentions.some(({ start }) => start === index))
    .map(({ index: start }) => ({ start, end: start + 1 }));

export const isSaid = (said: readonly string[], name: string): boolean =>
  said.some((words) => words.startsWith(name) && !isWordAt(words, name.length));

/** Those that came of it. One that was chosen stays, whatever is written behind it. */
const typedMentions = new WeakSet<MentionEntity>();

/**
 * "@" and a whole name before the caret call whoever alone bears it, as when they are pasted. "@Борис" gives way when
 * "Иванов" is written behind it and somebody is called so.
 */
export function mentionTypedName(
  { text, mentions, selection: { start: caret, end } }: TextVersion,
  plainSigns: readonly PlainSign[],
  offerPeople: OfferPeople,
): MentionEntity[] {
  let nameEnd = caret;
  while (nameEnd > 0 && !isWordAt(text, nameEnd - 1)) nameEnd--;
  const start = text.lastIndexOf("@", nameEnd - 1);
  const nameStart = start + 1;
  const written = text.slice(nameStart, nameEnd);
  const plain = plainSigns.find((sign) => sign.start === start);
  if (caret !== end || start < 0 || (plain && plain.said === undefined)) return mentions;
  if (!written || written.includes("\n") || isWordAt(text, nameEnd)) return mentions;

  const known = mentions.find((mention) => mention.start === start);
  if (known && (known.end >= nameEnd || !typedMentions.has(known))) return mentions;
  const others = mentions.filter((mention) => mention !== known);
  const sign = { start: nameStart, end: nameStart };
  if (detectActiveTrigger(text, sign, others)?.kind !== "mention") return mentions;

  const people = underEachName(offerPeople(written)).filter(
    ({ name }) => name.trim().length >= written.length,
  );
  const [bearer, ...namesakes] = bearersAt(text, nameStart, people);
  if (!bearer) return mentions;
  if (namesakes.length > 0) return others;
  const { entityType, id, name } = bearer;
  const label = text.slice(nameStart, nameStart + name.trim().length);
  if (plain?.said && isSaid(plain.said, label)) return mentions;
  const mention = mentionAt({ entityType, id, label }, start);
  typedMentions.add(mention);
  return [...others, mention].sort((a, b) => a.start - b.start);
}
