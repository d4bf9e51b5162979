import { type MessageCard, parseMessageCard } from "@/entities/messages/cards";

const FENCE = "```";
const OPENING = /^```[ \t\r]*([^ \t\r]*)/;
const CLOSING = /^```[ \t\r]*$/;

/**
 * The texts and cards of a message from outside, which may have several. A card that can't be read stays in its text
 * as code.
 */
export function splitCards(text: string): (string | MessageCard)[] {
  if (!text.includes(FENCE)) return [text];
  const parts: (string | MessageCard)[] = [];
  let words: string[] = [];
  let fence: { tag: string; lines: string[] } | null = null;
  const endText = () => {
    const written = words.join("\n").trim();
    if (written) parts.push(written);
    words = [];
  };
  const endFence = () => {
    if (!fence) return;
    const { tag, lines } = fence;
    fence = null;
    const card = tag === "qlo-card" ? parseMessageCard(lines.join("\n")) : null;
    if (card) {
      endText();
      parts.push(card);
    } else if (tag !== "qlo-action" && lines.some((line) => line.trim())) {
      words.push(FENCE + (tag.startsWith("qlo-") ? "" : tag), ...lines, FENCE);
    }
  };
  for (const line of text.split("\n")) {
    if (!fence) {
      const tag = OPENING.exec(line)?.[1];
      if (tag === undefined) words.push(line);
      else fence = { tag, lines: [] };
    } else if (CLOSING.test(line)) endFence();
    else fence.lines.push(line);
  }
  endFence();
  endText();
  return parts;
}
