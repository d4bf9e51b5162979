import { isEmojiSupported } from "./emojiSupport";

/** An emoji segment is one that the system cannot draw; all other emoji stay in the text. */
export interface EmojiSegment {
  type: "text" | "emoji";
  value: string;
}

/** With the frame of the keycaps, whose digits are no pictographs. */
const PICTOGRAPH = /\p{Extended_Pictographic}|\u20e3/u;
const segmenter = typeof Intl.Segmenter === "function" ? new Intl.Segmenter("ru") : null;

/** What a reader sees as single signs. Empty where the browser cannot tell. */
export function* graphemesOf(text: string): Generator<string> {
  for (const { segment } of segmenter?.segment(text) ?? []) yield segment;
}

export function splitEmojiSegments(text: string, isSupported = isEmojiSupported): EmojiSegment[] {
  if (!segmenter || !PICTOGRAPH.test(text)) return [{ type: "text", value: text }];
  const segments: EmojiSegment[] = [];
  let plain = "";
  for (const grapheme of graphemesOf(text)) {
    if (!PICTOGRAPH.test(grapheme) || isSupported(grapheme)) {
      plain += grapheme;
      continue;
    }
    if (plain) segments.push({ type: "text", value: plain });
    segments.push({ type: "emoji", value: grapheme });
    plain = "";
  }
  if (plain) segments.push({ type: "text", value: plain });
  return segments;
}
