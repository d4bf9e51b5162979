import { mergeText } from "@/shared/lib/merge/mergeText";

export interface Words {
  title: string;
  text: string;
}

/** The last save. Others may have saved in the same moment, without knowing of it. */
interface SentWords {
  /** As they went out. */
  own: Words;
  /** With what was heard of the others' since. */
  words: Words;
  /** What the service has without them, and since when. */
  before: Words;
  beforeAt: number;
  /** When the service took them. Without an answer this and the next are Infinity. */
  at: number;
  /** Whoever saves later has had the time to read them, and to change them on purpose. */
  unreadUntil: number;
}

export interface WrittenWords {
  words: Words;
  /** When the title was changed here. */
  titledAt: number;
  /** As the service has it. */
  saved: Words | null;
  savedAt: number;
  sent: SentWords | null;
  /** Somebody else has changed the same words. Both versions of a text stand in it, and all are in the history. */
  isOvertaken: boolean;
}

/** An unsaved text saves itself after so long. */
export const SAVE_DELAY_MS = 3000;

export const isSame = (a: Words, b: Words | null) => a.title === b?.title && a.text === b.text;

/** Whoever saved it may not have known of the last save here. `heardAt` is missing where the service doesn't tell. */
function isParallel({ savedAt, sent }: WrittenWords, heardAt?: number): boolean {
  if (!sent) return false;
  if (heardAt === undefined) return Date.now() < sent.unreadUntil;
  return heardAt >= sent.beforeAt && heardAt < (heardAt < savedAt ? sent.at : sent.at + SAVE_DELAY_MS);
}

function countWords(text: string): (word: string) => number {
  const counts = new Map<string, number>();
  for (const word of text.split(/\s+/)) counts.set(word, (counts.get(word) ?? 0) + 1);
  return (word) => counts.get(word) ?? 0;
}

/** Each word that was added or taken out here is so there too. */
function hasSent(text: string, { before, words }: SentWords): boolean {
  const [now, was, wanted] = [text, before.text, words.text].map(countWords);
  if (!now || !was || !wanted) return false;
  return `${before.text} ${words.text}`.split(/\s+/).every((word) => {
    const change = Math.sign(wanted(word) - was(word));
    return change === 0 || Math.sign(now(word) - was(word)) === change;
  });
}

/**
 * Somebody has deleted what was saved here last, or has gone on from a text that never had it. Only the versions that
 * weren't heard of tell which.
 */
export function isPuzzling(edit: WrittenWords, heard: Words, heardAt?: number): boolean {
  const { savedAt, sent } = edit;
  if (!sent || savedAt > sent.at || heardAt === undefined || heardAt < savedAt) return false;
  return !isParallel(edit, heardAt) && !hasSent(heard.text, sent);
}

/** The service has what was sent. What was heard meanwhile, and that has replaced, is still to be saved upon it. */
export const landSent = (sent: SentWords, landed: Words, at: number): SentWords =>
  sent.words === sent.own ? sent : { ...sent, before: landed, beforeAt: at };

/** Joins what is written here with what the service has now, or had for a moment. */
export function joinWords<Edit extends WrittenWords>(edit: Edit, heard: Words, heardAt?: number): Edit {
  const { words, savedAt, saved } = edit;
  if (isSame(heard, saved)) return edit;
  const isOld = heardAt !== undefined && heardAt < savedAt;
  const parallel = isParallel(edit, heardAt) ? edit.sent : null;
  // The service tells of each change, and sometimes late.
  if (isOld && (!parallel || heard.text === parallel.before.text)) return edit;

  let isOvertaken = edit.isOvertaken;
  const collide = () => {
    isOvertaken = true;
  };
  const newestAt = Math.max(savedAt, heardAt ?? 0);
  const known = parallel?.words ?? saved ?? heard;
  let { sent } = edit;
  let newest = heard.text;
  if (sent?.own.text === heard.text) {
    newest = known.text;
    sent = landSent(sent, heard, newestAt);
  } else if (parallel && !hasSent(heard.text, parallel)) {
    // The other may notice too. Both have to write the same.
    const [one = "", other = ""] = [known.text, heard.text].sort();
    newest = mergeText(parallel.before.text, one, other, collide);
    const before = isOld && saved ? saved : heard;
    sent = { ...parallel, words: { ...known, text: newest }, before, beforeAt: newestAt };
  } else sent = null;
  const text = mergeText(known.text, words.text, newest, collide);

  let { title } = words;
  const oldTitles = parallel ? [known.title, parallel.before.title] : [known.title];
  if (!isOld && heard.title !== title && !oldTitles.includes(heard.title)) {
    const isChangedHere = !oldTitles.includes(title);
    if (isChangedHere) collide();
    if (!isChangedHere || edit.titledAt + SAVE_DELAY_MS < (heardAt ?? 0)) title = heard.title;
  }
  return {
    ...edit,
    words: { title, text },
    saved: isOld ? saved : heard,
    savedAt: newestAt,
    sent,
    isOvertaken,
  };
}
