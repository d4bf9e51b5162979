import { mergeText } from "@/shared/lib/merge/mergeText";
import { joinVersions, SAVE_DELAY_MS, type Version } from "./joinVersions";

export interface Words {
  title: string;
  text: string;
}

/** Title and text as somebody has saved them. */
export type SavedWords = Words & Version;

export interface WrittenWords {
  words: Words;
  /** When the title was changed here. */
  titledAt: number;
  /** As the service has it. */
  saved: Words | null;
  savedAt: number;
  /** Its last versions, oldest first. */
  versions: readonly Version[];
  /** What all have written in them. The text here goes on from it. */
  joined: string;
  /** On its way to the service, or there already and only the answer was lost. `before`: what it goes on from. */
  sent: (Words & { before: string }) | null;
  /** Somebody else has changed the same words. Both versions of a text stand in it, and all are in the history. */
  isOvertaken: boolean;
}

const MOST_VERSIONS = 20;

export const isSame = (a: Words, b: Words | null) => a.title === b?.title && a.text === b.text;

export const sendWords = <Edit extends WrittenWords>(edit: Edit): Edit => ({
  ...edit,
  sent: { ...edit.words, before: edit.joined },
  joined: edit.words.text,
});

/** It has never arrived: what is written here is still to be saved. */
export const forgetSent = <Edit extends WrittenWords>(edit: Edit): Edit =>
  edit.sent ? { ...edit, sent: null, joined: joinVersions(edit.versions) } : edit;

/** Joins what is written here with what was saved, here or by others, in any order. `isAnswer`: to what was sent. */
export function joinWords<Edit extends WrittenWords>(
  edit: Edit,
  heard: readonly SavedWords[],
  isAnswer = false,
): Edit {
  const { saved, savedAt, words } = edit;
  const [first] = edit.versions;
  const last = edit.versions.at(-1);
  const isKnown = ({ at, text }: Version) =>
    text === last?.text || edit.versions.some((known) => known.at === at && known.text === text);
  const fresh = heard.filter((version) => !isKnown(version) && (!first || version.at >= first.at));
  const newest = heard.findLast(({ at }) => at >= savedAt);
  if (fresh.length === 0 && (!newest || isSame(newest, saved))) return edit;

  let isOvertaken = edit.isOvertaken;
  const collide = () => {
    isOvertaken = true;
  };
  const isOwn = ({ text }: SavedWords) => isAnswer || text === edit.sent?.text;
  const added = fresh.map((version) =>
    isOwn(version) ? { ...version, by: null, before: edit.sent?.before } : version,
  );
  const versions = keepLast([...edit.versions, ...added].sort((a, b) => a.at - b.at));
  const sent = fresh.some(isOwn) ? null : edit.sent;
  const known = joinVersions(versions);
  const joined = sent ? mergeText(sent.before, sent.text, known) : known;
  const text = mergeText(edit.joined, words.text, joined, collide);

  let { title } = words;
  const oldTitles = [saved?.title ?? newest?.title, edit.sent?.title];
  if (newest && newest.title !== title && !oldTitles.includes(newest.title)) {
    const isChangedHere = !oldTitles.includes(title);
    if (isChangedHere) collide();
    if (!isChangedHere || edit.titledAt + SAVE_DELAY_MS < newest.at) title = newest.title;
  }
  return {
    ...edit,
    words: { title, text },
    saved: newest ? { title: newest.title, text: newest.text } : saved,
    savedAt: newest?.at ?? savedAt,
    versions,
    joined,
    sent,
    isOvertaken,
  };
}

/** From one on that has all that was written before it. */
function keepLast(versions: readonly Version[]): readonly Version[] {
  const from = versions.length - MOST_VERSIONS;
  const hasAll = from > 0 && joinVersions(versions.slice(0, from + 1)) === versions[from]?.text;
  return hasAll ? versions.slice(from) : versions;
}
