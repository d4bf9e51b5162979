const MAX_SENTENCES = 3;
const MAX_CHARS = 240;

/** Cuts plain text to its first sentences, and text without sentences to a number of characters. */
export function summarizeSentences(text: string): string {
  const sentences = splitSentences(text);
  if (sentences.length <= 1 && !endsSentence(text, text.length - 1)) {
    return text.length > MAX_CHARS ? appendEllipsis(text.slice(0, MAX_CHARS).trimEnd()) : text;
  }
  const summary = sentences.slice(0, MAX_SENTENCES).join(" ");
  return sentences.length > MAX_SENTENCES ? appendEllipsis(summary) : summary;
}

/** A full stop ends a sentence only before a space or at the very end, so "2.0" stays whole. */
function endsSentence(text: string, index: number): boolean {
  const sign = text.charAt(index);
  return /[!?…]/.test(sign) || (sign === "." && /^\s?$/.test(text.charAt(index + 1)));
}

function splitSentences(text: string): string[] {
  const sentences: string[] = [];
  let start = 0;
  for (let index = 0; index < text.length; index++) {
    if (!endsSentence(text, index)) continue;
    sentences.push(text.slice(start, index + 1));
    start = index + 1;
  }
  sentences.push(text.slice(start));
  return sentences.map((sentence) => sentence.trim()).filter(Boolean);
}

const appendEllipsis = (text: string) => (!text || text.endsWith("…") ? text : `${text}…`);
