import { EmojiText } from "@/features/emoji/EmojiText";

/** A line break typed in a paragraph shows by itself, so an explicit one would show twice. */
export const PARAGRAPH_CLASS = "whitespace-pre-wrap [p+&]:mt-2 [&>br]:hidden";

export const drawParagraph = (text: string, index: number) => (
  <p key={index} className={PARAGRAPH_CLASS}>
    <EmojiText text={text} />
  </p>
);

/** The paragraphs of a text without any markdown: most messages never meet the parser. */
export function plainParagraphs(text: string): string[] | null {
  const trimmed = text.replace(/^\n+|(?<!\n)\n+$/g, "");
  if (!trimmed || /[\\`*_~#>|[\]<&@\r]|:::|https?:|www\./i.test(trimmed)) return null;
  if (/^(?:[ \t]|[-+=]|\d{1,9}[.)])|[ \t]$/m.test(trimmed)) return null;
  return trimmed.split(/\n{2,}/);
}
