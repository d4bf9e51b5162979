import type { ReplyQuote } from "@/entities/messages/records";
import { makeReplyQuote } from "@/entities/messages/replyQuotes";
import { tokenizeMessageText } from "@/entities/messages/text";
import { followPieces } from "@/shared/lib/merge/followPieces";

interface Word {
  text: string;
  from: number;
  to: number;
}

/** On the page, with its place in a text node. */
type ShownWord = Word & { node: Text };

const HIGHLIGHT_NAME = "reply-quote";
const HIGHLIGHT_MS = 2500;

/** Signs of formatting may show or not, so they are no words. */
const WORD = /[\p{L}\p{M}\p{N}]+|[^\s\\*_~`#>|[\]]/gu;
const LINK_TARGET = /(?<=\])\((?:[^()\s]|\([^()\s]*\))+(?:[ \t]+"[^"\n]*")?\)/g;
const LINK = new RegExp(String.raw`\[[^[\]\n]*\]${LINK_TARGET.source}`, "g");
/** Underscores that mark nothing, as in "MAX_FILE_SIZE". */
const UNDERSCORES_IN_WORDS = /(?<=[\p{L}\p{N}])_+(?=[\p{L}\p{N}])/gu;
const PAIRED_SIGNS = ["`", "~~", "**", "__", "*", "_"];
const ITEM_START = /(?<=(?:^|\n)[ \t]*)(?:[-*+]|\d{1,9}[.)])[ \t]+(?:\[[ xX]\][ \t]+)?$/;

/** The words selected inside one message, with their place in its text; null for what reaches into others. */
export function getSelectionQuote(
  messageId: string,
  messageText: string,
  attribute = "data-msg-id",
): ReplyQuote | null {
  const selection = getSelection();
  if (!selection || selection.isCollapsed || !selection.rangeCount) return null;
  const range = selection.getRangeAt(0);
  const ends = [range.startContainer, range.endContainer].map((node) => closestWith(node, attribute));
  const message = ends.find((element) => element?.getAttribute(attribute) === messageId);
  if (!message) return null;
  // A hand that goes a little beyond the words ends the selection at the next message, or behind the last one.
  const isInside =
    ends[0] === ends[1] || withoutSpaces(message.textContent).includes(withoutSpaces(selection.toString()));
  return isInside ? quoteRange(message, messageText, range) : null;
}

const withoutSpaces = (text: string) => text.replace(/\s+/g, "");

function closestWith(node: Node, attribute: string): Element | null {
  const element = node instanceof Element ? node : node.parentElement;
  return element?.closest(`[${attribute}]`) ?? null;
}

function quoteRange(message: Element, messageText: string, range: Range): ReplyQuote | null {
  const words = findWords(message, messageText);
  const selected = words.flatMap(({ shown, written }) => {
    const { node } = shown;
    const from = node === range.startContainer ? Math.max(shown.from, range.startOffset) : shown.from;
    const to = node === range.endContainer ? Math.min(shown.to, range.endOffset) : shown.to;
    const isSelected =
      from < to && range.comparePoint(node, from) === 0 && range.comparePoint(node, to) === 0;
    return isSelected ? clip(written, shown, from - shown.from, to - shown.from) : [];
  });
  const [first, last] = [selected[0], selected.at(-1)];
  if (!first || !last) return null;
  const isFromStart = first.from === words[0]?.written[0]?.from;
  // More may follow than a folded text shows.
  const isToEnd = !/[\p{L}\p{N}]/u.test(messageText.slice(last.to).replace(LINK_TARGET, ""));
  if (isFromStart && isToEnd) return null;
  return makeReplyQuote(messageText, ...withSigns(messageText, first.from, last.to));
}

let highlightTimer: ReturnType<typeof setTimeout> | undefined;

/** False when the words aren't shown, or the browser can't highlight. */
export function highlightQuoteInMessage(message: Element, messageText: string, quote: ReplyQuote): boolean {
  const range = findQuoteRange(message, messageText, quote);
  if (!range || typeof Highlight === "undefined" || !("highlights" in CSS)) return false;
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

function findQuoteRange(message: Element, messageText: string, { text, offset }: ReplyQuote): Range | null {
  const end = offset + text.length;
  const quoted = findWords(message, messageText).flatMap(({ shown, written }) => {
    const word = written.find(({ from, to }) => from < end && to > offset);
    if (!word) return [];
    if (word.text !== shown.text) return shown;
    const [from, to] = [Math.max(offset - word.from, 0), Math.min(end - word.from, word.text.length)];
    return { ...shown, from: shown.from + from, to: shown.from + to };
  });
  const [first, last] = [quoted[0], quoted.at(-1)];
  if (!first || !last) return null;
  const range = new Range();
  range.setStart(first.node, first.from);
  range.setEnd(last.node, last.to);
  return range;
}

/** Of a word that reads the same in both places only the part that is meant. */
function clip(written: Word[], shown: Word, from: number, to: number): Word[] {
  const [word] = written;
  return word?.text === shown.text ? [{ ...word, from: word.from + from, to: word.from + to }] : written;
}

/** The words that a reader sees, each with those that stand for it in the text: a name has an id there. */
function findWords(message: Element, messageText: string): { shown: ShownWord; written: Word[] }[] {
  const all = shownWords(message.querySelector(".message-text") ?? message);
  const { kept, added } = followPieces(all, writtenWords(messageText), false);
  let others: Word[] = [];
  return all.map((shown, at) => {
    const same = kept[at];
    if (same) return { shown, written: [same] };
    if (at === 0 || kept[at - 1]) others = added[at] ?? [];
    return { shown, written: others };
  });
}

function shownWords(element: Element): ShownWord[] {
  const words: ShownWord[] = [];
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    words.push(...wordsOf(node.data).map((word) => ({ ...word, node })));
  }
  return words;
}

function writtenWords(messageText: string): Word[] {
  const visible = messageText.replace(LINK_TARGET, (target) => " ".repeat(target.length));
  let end = 0;
  return tokenizeMessageText(visible).parts.flatMap((part) => {
    const text = part.type === "mention" ? part.token : part.value;
    const start = end;
    end += text.length;
    return part.type === "mention" ? { text, from: start, to: end } : wordsOf(text, start);
  });
}

const wordsOf = (text: string, start = 0): Word[] =>
  [...text.matchAll(WORD)].map(({ 0: word, index }) => ({
    text: word,
    from: start + index,
    to: start + index + word.length,
  }));

/** With both signs of what is bold, the whole of a link, and the box of the first task when others follow. */
function withSigns(text: string, from: number, to: number): [from: number, to: number] {
  for (const { 0: link, index } of text.matchAll(LINK)) {
    const end = index + link.length;
    if (to <= index || from >= end || (from > index && to < end)) continue;
    from = Math.min(from, index);
    to = Math.max(to, end);
  }
  const signs = text.replace(UNDERSCORES_IN_WORDS, (found) => " ".repeat(found.length));
  for (const sign of PAIRED_SIGNS) {
    const isOpen = signs.slice(from, to).split(sign).length % 2 === 0;
    if (isOpen && signs.startsWith(sign, to)) to += sign.length;
    else if (isOpen && signs.slice(0, from).endsWith(sign)) from -= sign.length;
  }
  const [start = ""] = (text.slice(from, to).includes("\n") && ITEM_START.exec(text.slice(0, from))) || [];
  return [from - start.length, to];
}
