import { graphemesOf } from "@/features/emoji/emojiSegments";

const MAX_JUMBO = 3;
/** Signs that only change the emoji beside them. */
const MODIFIERS = /\ufe0f|\u200d|[\u{1f3fb}-\u{1f3ff}]|\u20e3/gu;

/** How many emoji a text consists of; 0 when there is anything else in it, or more than three. */
export function jumboEmojiCount(text: string): number {
  if (/\p{L}/u.test(text)) return 0;
  let count = 0;
  for (const grapheme of graphemesOf(text.trim())) {
    if (!grapheme.trim()) continue;
    if (!isEmoji(grapheme) || ++count > MAX_JUMBO) return 0;
  }
  return count;
}

function isEmoji(grapheme: string): boolean {
  const base = grapheme.replace(MODIFIERS, "");
  if (!base) return true;
  if (grapheme.includes("\u20e3") && /^[#*\d]+$/.test(base)) return true;
  return /^[\p{Extended_Pictographic}\p{Regional_Indicator}]+$/u.test(base);
}
