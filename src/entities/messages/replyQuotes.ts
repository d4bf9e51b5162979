import type { ReplyQuote } from "./records";

const MAX_QUOTE_LENGTH = 1024;

/** Null when the whole message is selected, or nothing that can be quoted: the reply then has no quote. */
export function makeReplyQuote(
  messageText: string | null | undefined,
  selection: string | null | undefined,
): ReplyQuote | null {
  // A message that was sent from a form has its line breaks as there.
  const text = selection?.trim().replace(/\r?\n/g, messageText?.includes("\r\n") ? "\r\n" : "\n");
  if (!messageText || !text || text.length > MAX_QUOTE_LENGTH || text === messageText.trim()) return null;
  const offset = messageText.indexOf(text);
  return offset < 0 ? null : { text, offset };
}

export function replyQuoteMatches(messageText: unknown, { text, offset }: ReplyQuote): boolean {
  return typeof messageText === "string" && messageText.startsWith(text, offset);
}

/** For an answer elsewhere: the words stand above it. */
export function toMarkdownQuote(text: string): string {
  const lines = text.trim().split(/\r?\n/);
  return `${lines.map((line) => `> ${line}`).join("\n")}\n\n`;
}

/** Where the quoted words stand now that the message was corrected before them. */
export const followQuote = (messageText: string | undefined, quote: ReplyQuote): ReplyQuote =>
  replyQuoteMatches(messageText, quote) ? quote : (makeReplyQuote(messageText, quote.text) ?? quote);

/** Which of the equal places in the text the quote was taken from. */
export function quoteOccurrenceIndex(messageText: string, { text, offset }: ReplyQuote): number {
  let count = 0;
  let position = messageText.indexOf(text);
  while (text && position >= 0 && position < offset) {
    count++;
    position = messageText.indexOf(text, position + text.length);
  }
  return count;
}

/** The text selected inside one message; null for a selection that reaches into others. */
export function getSelectionQuote(messageId: string, attribute = "data-msg-id"): string | null {
  const selection = typeof window === "undefined" ? null : window.getSelection();
  if (!selection || selection.isCollapsed || !selection.rangeCount) return null;
  const { startContainer, endContainer } = selection.getRangeAt(0);
  const ends = [startContainer, endContainer].map((node) => closestWith(node, attribute));
  const message = ends.find((element) => element?.getAttribute(attribute) === messageId);
  const text = selection.toString();
  if (!message || !text.trim()) return null;
  // A hand that goes a little beyond the words ends the selection at the next message, or behind the last one.
  const isInside = ends[0] === ends[1] || withoutSpaces(message.textContent).includes(withoutSpaces(text));
  return isInside ? text : null;
}

const withoutSpaces = (text: string) => text.replace(/\s+/g, "");

function closestWith(node: Node, attribute: string): Element | null {
  const element = node instanceof Element ? node : node.parentElement;
  return element?.closest(`[${attribute}]`) ?? null;
}
