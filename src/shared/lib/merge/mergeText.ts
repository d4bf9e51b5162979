import { followPieces } from "./followPieces";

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

/** What one has of the other already, or has continued, stands once. */
function joinNew(mine: readonly Piece[], theirs: readonly Piece[]): Piece[] {
  const own = mine.filter(
    (piece) => !theirs.some((other) => piece.text !== other.text && isIn(piece, other)),
  );
  return [...own, ...theirs.filter((piece) => !own.some((other) => isIn(piece, other)))];
}

/** All its words, in their order. */
function isIn(piece: Piece, other: Piece): boolean {
  const words = textsOf(takeApart(other.text, WORDS.gap));
  let behind = 0;
  return takeApart(piece.text, WORDS.gap).every(({ text }) => {
    behind = words.indexOf(text, behind) + 1;
    return behind > 0;
  });
}

function joinNewWords(mine: Piece[], theirs: Piece[], onCollision: () => void): Piece[] {
  const [own, others] = [textsOf(mine), textsOf(theirs)];
  if (own.every((word) => others.includes(word))) return theirs;
  if (others.every((word) => own.includes(word))) return mine;
  onCollision();
  const same = own.findIndex((word, at) => word !== others[at]);
  return [...mine, ...theirs.slice(same)];
}

const textsOf = (pieces: readonly Piece[]) => pieces.map(({ text }) => text);
