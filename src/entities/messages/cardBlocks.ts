import { cachedByText } from "./cachedByText";
import { CARD_ACTION_MESSAGE_TYPE } from "./records";

type BlockKind = "card" | "action" | "app" | "market-card";

const OPENING_LINE = /^```qlo-(card|action|app|market-card)(?:[ \t\r]|$)/;
const CLOSING_LINE = /^```[ \t\r]*$/;

const openedKind = (line: string) => OPENING_LINE.exec(line)?.[1] as BlockKind | undefined;
const isClosing = (line: string) => CLOSING_LINE.test(line);

/** The first card of that kind in a text that can be read, and the text around it. */
export function extractCardBlock(
  text: string,
  kind: BlockKind = "card",
  isReadable: (payload: string) => boolean = () => true,
): { visibleText: string; payloadRaw: string } | null {
  if (!text.includes(`\`\`\`qlo-${kind}`)) return null;
  const lines = text.split("\n");
  for (let end = -1; ; ) {
    const start = lines.findIndex((line, index) => index > end && openedKind(line) === kind);
    end = start < 0 ? -1 : lines.findIndex((line, index) => index > start && isClosing(line));
    if (end < 0) return null;
    const payloadRaw = lines.slice(start + 1, end).join("\n");
    if (!isReadable(payloadRaw)) continue;
    const around = [lines.slice(0, start), lines.slice(end + 1)].map((part) => part.join("\n").trim());
    return { visibleText: around.filter(Boolean).join("\n"), payloadRaw };
  }
}

const stripBlocks = cachedByText(300, (text) => {
  const kept: string[] = [];
  let isInside = false;
  for (const line of text.split("\n")) {
    if (isInside) isInside = !isClosing(line);
    else if (openedKind(line)) isInside = true;
    else kept.push(line);
  }
  return kept
    .join("\n")
    .replace(/\n{3,}/g, "\n\n")
    .trim();
});

export const hasCardBlock = (text: string): boolean => text.includes("```qlo-");

/** For everything that shows a message as plain text. */
export function stripCardBlocks(text: string): string {
  return hasCardBlock(text) ? stripBlocks(text) : text;
}

export function isActionBlockText(text: string): boolean {
  if (!text.includes("```qlo-action")) return false;
  const lines = text.trim().split("\n");
  return lines.length >= 3 && openedKind(lines[0] ?? "") === "action" && isClosing(lines.at(-1) ?? "");
}

/** The answers to cards are messages too, which the timeline leaves out. */
export function isDigitalUserActionMessage(type: string | null | undefined, text: string): boolean {
  return type === CARD_ACTION_MESSAGE_TYPE || isActionBlockText(text);
}

export interface CardAnswer {
  /** The card's message. */
  msg: string;
  /** What was chosen. */
  id: string;
  /** The values of the card's fields, by their ids. */
  f?: Record<string, string>;
}

export function buildCardActionBlock({ msg, id, f }: CardAnswer): string {
  const hasFields = f !== undefined && Object.keys(f).length > 0;
  return `\`\`\`qlo-action\n${JSON.stringify({ v: 1, msg, id, ...(hasFields && { f }) })}\n\`\`\``;
}
