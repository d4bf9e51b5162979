import type { ReplyQuote } from "./records";

const MAX_QUOTE_LENGTH = 1024;

/** Null when the whole message is meant, or more than can be quoted: the reply then has no quote. */
export function makeReplyQuote(messageText: string, from: number, to: number): ReplyQuote | null {
  const text = messageText.slice(from, to);
  const isPart = text !== "" && text !== messageText.trim();
  return isPart && text.length <= MAX_QUOTE_LENGTH ? { text, offset: from } : null;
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
export function followQuote(messageText: string | undefined, quote: ReplyQuote): ReplyQuote {
  if (replyQuoteMatches(messageText, quote)) return quote;
  const offset = messageText?.indexOf(quote.text) ?? -1;
  return offset < 0 ? quote : { ...quote, offset };
}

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
