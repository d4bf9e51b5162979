import type { ReplyQuote } from "./records";

const JUMP_LIFETIME_MS = 10_000;
const HIGHLIGHT_NAME = "reply-quote";
const HIGHLIGHT_MS = 2500;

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

let highlightTimer: ReturnType<typeof setTimeout> | undefined;

/** False when the text isn't there, or the browser can't highlight. */
export function highlightQuoteInMessage(message: Element, quoteText: string, occurrence = 0): boolean {
  const text = quoteText.trim();
  if (!text || typeof Highlight === "undefined" || !("highlights" in CSS)) return false;

  const nodes: Text[] = [];
  const walker = document.createTreeWalker(message, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) nodes.push(walker.currentNode as Text);
  const content = nodes.map((node) => node.data).join("");

  const first = content.indexOf(text);
  if (first < 0) return false;
  let start = first;
  for (let skipped = 0; skipped < occurrence && start >= 0; skipped++) {
    start = content.indexOf(text, start + text.length);
  }
  if (start < 0) start = first;

  const range = new Range();
  let nodeStart = 0;
  for (const node of nodes) {
    const nodeEnd = nodeStart + node.length;
    if (start >= nodeStart && start < nodeEnd) range.setStart(node, start - nodeStart);
    if (start + text.length > nodeStart && start + text.length <= nodeEnd) {
      range.setEnd(node, start + text.length - nodeStart);
    }
    nodeStart = nodeEnd;
  }
  CSS.highlights.set(HIGHLIGHT_NAME, new Highlight(range));
  bringIntoView(range, message);
  clearTimeout(highlightTimer);
  highlightTimer = setTimeout(() => CSS.highlights.delete(HIGHLIGHT_NAME), HIGHLIGHT_MS);
  return true;
}

/**
 * The jump has led to the middle of the message, which may be higher than the view. The list stays at the new place,
 * as if the reader had scrolled there.
 */
function bringIntoView(range: Range, message: Element): void {
  const list = message.closest("[role=log]");
  if (!list) return;
  const [words, view] = [range.getBoundingClientRect(), list.getBoundingClientRect()];
  if (words.top >= view.top && words.bottom <= view.bottom) return;
  list.scrollBy({ top: (words.top + words.bottom - view.top - view.bottom) / 2 });
}
