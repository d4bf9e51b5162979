import { mergeText } from "@/shared/lib/merge/mergeText";

export interface Words {
  title: string;
  text: string;
}

/** The last save. Others may have saved in the same moment, without knowing of it. */
interface SentWords {
  /** With what was heard of theirs since. */
  words: Words;
  /** What the service had then, and since when. */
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

/** Joins what is written here with what the service has now, or had for a moment. */
export function joinWords<Edit extends WrittenWords>(edit: Edit, heard: Words, heardAt: number): Edit {
  const { words, savedAt, sent, saved } = edit;
  if (isSame(heard, saved)) return edit;
  const isOld = heardAt < savedAt;
  const isParallel =
    sent !== null && heardAt >= sent.beforeAt && (isOld ? heardAt < sent.at : Date.now() < sent.unreadUntil);
  // The service tells of each change, and sometimes late.
  if (isOld && !isParallel) return edit;

  let isOvertaken = edit.isOvertaken;
  const collide = () => {
    isOvertaken = true;
  };
  let known = saved ?? heard;
  let newest = heard;
  if (isParallel) {
    known = sent.words;
    // The other may notice too. Both have to write the same.
    const [one = "", other = ""] = [known.text, heard.text].sort();
    newest = { title: heard.title, text: mergeText(sent.before.text, one, other, collide) };
  }
  const text = mergeText(known.text, words.text, newest.text, collide);

  let { title } = words;
  const oldTitles = isParallel ? [known.title, sent.before.title] : [known.title];
  if (!isOld && heard.title !== title && !oldTitles.includes(heard.title)) {
    const isChangedHere = !oldTitles.includes(title);
    if (isChangedHere) collide();
    if (!isChangedHere || edit.titledAt + SAVE_DELAY_MS < heardAt) title = heard.title;
  }
  return {
    ...edit,
    words: { title, text },
    saved: isOld ? saved : heard,
    savedAt: Math.max(savedAt, heardAt),
    sent: isParallel ? { ...sent, words: { ...known, text: newest.text } } : sent,
    isOvertaken,
  };
}
