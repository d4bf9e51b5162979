const QUOTE = /^(?: {0,3}>[^\n]*(?:\n|$))+/gm;
/** A point of a quoted list isn't one. */
const COMPARISON = /^ {0,3}>(?:=| ?\d(?!\d{0,2}[.)][ \t]))/;
/** Never a quotation: ">= 5", and faces such as ">:(" and ">_<". */
const SIGN_IN_ITSELF = /^ {0,3}>(?=[=:]|_<)/gm;

/**
 * "> 5 %" means more than that, and would lose its sign as a quotation. That has lines without a number, too, or an
 * answer below an empty line. Texts with code are left alone.
 */
export function escapeComparisons(text: string): string {
  if (!text.includes(">") || /```|~~~/.test(text)) return text;
  const escaped = text.replace(QUOTE, (lines, offset: number) => {
    const isAnswered = /^[ \t\r]*\n\s*[^\s>]/.test(text.slice(offset + lines.length));
    const isQuote =
      isAnswered ||
      !lines
        .trimEnd()
        .split("\n")
        .every((line) => COMPARISON.test(line));
    return isQuote ? lines : lines.replace(/^ *>/gm, "\\>");
  });
  return escaped.replace(SIGN_IN_ITSELF, "\\>");
}

export const unescapeComparisons = (text: string): string => text.replace(/^\\>/gm, ">");
