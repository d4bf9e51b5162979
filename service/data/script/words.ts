/** In place of `\B`, which knows Latin letters only. */
const INSIDE_WORD = "(?<=\\p{L})(?=\\p{L})";

/** Whether something in the text begins like this: «подожди» says nothing about «дожд». */
export const hasBeginning = (text: string, { source }: RegExp): boolean =>
  new RegExp(`(?!${INSIDE_WORD})(?:${source})`, "iu").test(text);

export const hasWord = (text: string, { source }: RegExp): boolean =>
  new RegExp(`(?!${INSIDE_WORD})(?:${source})(?!${INSIDE_WORD})`, "iu").test(text);
