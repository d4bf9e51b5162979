import { toFieldText } from "@/entities/messages/text";
import { EmojiText } from "@/features/emoji/EmojiText";

/**
 * A line break typed in a paragraph shows by itself, so an explicit one would show twice. Each line has the direction
 * of its own text, as in the field where it was written.
 */
export const PARAGRAPH_CLASS = "whitespace-pre-wrap [unicode-bidi:plaintext] [p+&]:mt-2 [&>br]:hidden";

export const drawParagraph = (text: string, index: number) => (
  <p key={index} className={PARAGRAPH_CLASS}>
    <EmojiText text={text} />
  </p>
);

/**
 * The paragraphs of a text without any markdown: most messages never meet the parser. The service sends a text back with
 * other line breaks than it was written with, and it must be drawn the same.
 */
export function plainParagraphs(text: string): string[] | null {
  const trimmed = toFieldText(text).replace(/^\n+|(?<!\n)\n+$/g, "");
  if (!trimmed || /[\\`*_~#>|[\]<&@]|:::|https?:|www\./i.test(trimmed)) return null;
  if (/^(?:[ \t]|[-+=]|\d{1,9}[.)])|[ \t]$/m.test(trimmed)) return null;
  return trimmed.split(/\n{2,}/);
}
