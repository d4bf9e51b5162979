const MAX_LINES = 15;
const MAX_CHARACTERS = 500;

interface ShownText {
  trimmed: string;
  wasTrimmed: boolean;
}

/** The opening of a long text. An answer below a quotation has one of its own, or only the quotation would show. */
export function trimLongText(text: string): ShownText {
  const whole = joinBlankLines(text);
  const [, quotation, answer] = /^((?:>[^\n]*\n)+)\r?\n(.+)$/s.exec(whole) ?? [];
  if (!quotation || !answer) return cutToOpening(whole);
  const above = cutToOpening(quotation.trimEnd());
  // Task boxes are told apart by their number from the beginning on.
  if (/\[[ xX]\]/.test(quotation.slice(above.trimmed.length))) return cutToOpening(whole);
  const below = cutToOpening(answer);
  return {
    trimmed: `${above.trimmed}\n\n${below.trimmed}`,
    wasTrimmed: above.wasTrimmed || below.wasTrimmed,
  };
}

/** Cuts where no mark, link or mention is left half open. */
function cutToOpening(whole: string): ShownText {
  const lines = whole.split("\n");
  if (whole.length <= MAX_CHARACTERS && lines.length <= MAX_LINES)
    return { trimmed: whole, wasTrimmed: false };
  const opening = cutToLength(lines.slice(0, MAX_LINES).join("\n")).trimEnd();
  return { trimmed: cutUnclosed(opening, "@[", "]").trimEnd(), wasTrimmed: true };
}

export function joinBlankLines(text: string): string {
  return text.replace(/\n{3,}/g, "\n\n").trimEnd();
}

function cutToLength(text: string): string {
  if (text.length <= MAX_CHARACTERS) return text;
  const start = text.slice(0, MAX_CHARACTERS);
  const lineEnd = start.lastIndexOf("\n");
  // Of a long paragraph below a greeting something shows too.
  if (lineEnd > MAX_CHARACTERS / 2) return start.slice(0, lineEnd);

  const wordEnd = start.lastIndexOf(" ");
  // Half of a sign outside the basic plane would show as a broken one.
  const words = wordEnd > 0 ? start.slice(0, wordEnd) : start.replace(/[\ud800-\udbff]$/, "");
  let cut = cutUnclosed(cutUnclosed(words.trimEnd(), "[", "]"), "](", ")", "[");
  for (const mark of ["**", "~~", "`"]) {
    if (cut.split(mark).length % 2 === 0) cut = cut.slice(0, cut.lastIndexOf(mark));
  }
  // Hardly a word is worse than a mark left open, which may be none: a block of code, an apostrophe.
  return cut.length > MAX_CHARACTERS / 2 ? cut : words;
}

/** Cuts before the last `opening`, or before the last `from`, when nothing closes it. */
function cutUnclosed(text: string, opening: string, closing: string, from = opening): string {
  const start = text.lastIndexOf(opening);
  return start < 0 || text.includes(closing, start + opening.length)
    ? text
    : text.slice(0, text.lastIndexOf(from));
}
