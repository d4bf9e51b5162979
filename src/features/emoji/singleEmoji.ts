import { graphemesOf } from "./emojiSegments";

const MAX_LENGTH = 16;

/** The emoji, when the text is nothing but one. */
export function singleEmojiOf(text: string): string | null {
  const emoji = text.trim();
  if (emoji.length > MAX_LENGTH || !/[\p{Extended_Pictographic}\p{Regional_Indicator}]/u.test(emoji)) {
    return null;
  }
  return [...graphemesOf(emoji)].length === 1 ? emoji : null;
}
