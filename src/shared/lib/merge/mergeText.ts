import { followPieces, isAlike } from "./followPieces";

interface Piece {
  /** What stands before it. */
  gap: string;
  text: string;
}

/** A text is compared by its paragraphs, one that both have changed by its lines, and such a line by its words. */
const PARAGRAPHS = { gap: /(\n{2,})/, glue: "\n\n" };
const LINES = { gap: /(\n)/, glue: "\n" };
const WORDS = { gap: /(\s+)/, glue: " " };
const PARTS = new Map([
  [PARAGRAPHS, LINES],
  [LINES, WORDS],
]);

/**
 * What two people have made of one text, both since `before`. Where they have changed the same words, both versions
 * stand, `mine` first: nothing that somebody wrote is lost. `onCollision` hears that it should be read once more.
 */
export function mergeText(before: string, mine: string, newest: string, onCollision = () => {}): string {
  if (mine === before || mine === newest) return newest;
  if (newest === before) return mine;
  // Somebody may be in the middle of a sentence.
  const end = /\s*$/.exec(mine)?.[0] ?? "";
  return merge(before, mine, newest, PARAGRAPHS, onCollision).trimEnd() + end;
}

function merge(
  before: string,
  mine: string,
  newest: string,
  pieces: typeof PARAGRAPHS,
  onCollision: () => void,
): string {
  if (mine === before || mine === newest) return newest;
  if (newest === before) return mine;
  const parts = PARTS.get(pieces);
  const old = takeApart(before, pieces.gap);
  const own = followPieces(old, takeApart(mine, pieces.gap), parts !== undefined);
  const theirs = followPieces(old, takeApart(newest, pieces.gap), parts !== undefined);
  const merged = [...old, null].flatMap((piece, at) => {
    const [added = [], alsoAdded = []] = [own.added[at], theirs.added[at]];
    const all = parts ? joinNew(added, alsoAdded) : joinNewWords(added, alsoAdded, onCollision);
    const [kept, alsoKept] = [own.kept[at], theirs.kept[at]];
    if (piece && kept && alsoKept) {
      const text = parts ? merge(piece.text, kept.text, alsoKept.text, parts, onCollision) : piece.text;
      return [...all, { gap: kept.gap, text }];
    }
    // One has taken it out. What the other has changed there stays.
    const left = kept ?? alsoKept;
    return left && left.text !== piece?.text ? [...all, left] : all;
  });
  return merged.map(({ gap, text }, at) => (at === 0 ? text : (gap || pieces.glue) + text)).join("");
}

function takeApart(text: string, gap: RegExp): Piece[] {
  // An indent belongs to what it moves in.
  const start = text.search(/\S/);
  if (start < 0) return [];
  const parts = text.slice(start).split(gap);
  parts[0] = text.slice(0, start) + parts[0];
  return parts.flatMap((part, at) => (at % 2 === 0 && part ? { gap: parts[at - 1] ?? "", text: part } : []));
}

/** What both have added in one place. What one has of the other already, or has continued, stands once. */
function joinNew(mine: Piece[], theirs: Piece[]): Piece[] {
  const { kept, added } = followPieces(mine, theirs, true);
  return [...mine, null].flatMap((piece, at) => {
    const [others = [], other] = [added[at], kept[at]];
    if (!piece) return others;
    if (!other || isIn(other, piece)) return [...others, piece];
    return isIn(piece, other) ? [...others, other] : [...others, piece, other];
  });
}

/** All its words, in their order. */
function isIn(piece: Piece, other: Piece): boolean {
  const words = takeApart(other.text, WORDS.gap);
  let behind = 0;
  return takeApart(piece.text, WORDS.gap).every((word) => {
    const found = words
      .slice(behind)
      .findIndex((longer) => longer.text === word.text || isBegun(word, longer));
    behind += found + 1;
    return found >= 0;
  });
}

/** A word that was saved before it was whole. */
const isBegun = ({ text }: Piece, word: Piece) =>
  text.length > 2 && text !== word.text && word.text.startsWith(text);

function joinNewWords(mine: Piece[], theirs: Piece[], onCollision: () => void): Piece[] {
  if (mine.length === 0 || theirs.length === 0) return [...mine, ...theirs];
  const own = mine.filter((word) => !theirs.some((other) => isBegun(word, other)));
  const others = theirs.filter((word) => !mine.some((other) => isBegun(word, other)));
  let all = [...own, ...others];
  // Else it is chance that they have a word in common.
  if (isAlike(textOf(own), textOf(others))) {
    const { added } = followPieces(own, others, false);
    all = [...own, null].flatMap((word, at) => [...(added[at] ?? []), ...(word ? [word] : [])]);
  }
  if (all.length > Math.max(mine.length, theirs.length)) onCollision();
  return all;
}

const textOf = (words: readonly Piece[]) => words.map(({ text }) => text).join(" ");
