export interface EmojiShortcodeQuery {
  /** Where its colon stands. */
  start: number;
  query: string;
}

const MAX_QUERY = 24;
/** A smiley such as ":-D" is no name, while ":-1" is one. */
const SHORTCODE = /(?:^|\s):((?!-\D)[a-zа-яё0-9_+-]{2,})$/i;

/** The name of an emoji that is being typed at the caret, as in ":party". */
export function findEmojiShortcodeQuery(text: string, caret: number): EmojiShortcodeQuery | null {
  // Only what can belong to it is looked at: the text may be long, and this runs with each letter.
  const from = Math.max(0, caret - MAX_QUERY - 3);
  const query = SHORTCODE.exec(text.slice(from, caret))?.[1];
  if (!query || query.length > MAX_QUERY) return null;
  return { start: caret - query.length - 1, query };
}
