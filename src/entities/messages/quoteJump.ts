import type { ReplyQuote } from "./records";

const JUMP_LIFETIME_MS = 10_000;

let jump: { messageId: string; quote: ReplyQuote; at: number } | null = null;

/** Called when the reader follows a reply, for the message that the jump will lead to. */
export function rememberQuoteJump(messageId: string, quote: ReplyQuote): void {
  jump = { messageId, quote, at: Date.now() };
}

export function takeQuoteJump(messageId: string): ReplyQuote | null {
  if (jump?.messageId !== messageId) return null;
  const { quote, at } = jump;
  jump = null;
  return Date.now() - at < JUMP_LIFETIME_MS ? quote : null;
}
