import { diffIndices } from "node-diff3";

/**
 * What became of each old piece, and what was added before it. With `isChanging` a piece may read otherwise now, or be
 * divided: `rest` are the further pieces that are the old one together with the kept one.
 */
export function followPieces<Piece extends { text: string }>(
  old: readonly Piece[],
  next: readonly Piece[],
  isChanging: boolean,
) {
  const kept: (Piece | undefined)[] = [];
  const rest: Piece[][] = [];
  const added: Piece[][] = [];
  const textsOf = (pieces: readonly Piece[]) => pieces.map(({ text }) => text);
  let [at, to] = [0, 0];
  for (const { buffer1, buffer2 } of diffIndices(textsOf(old), textsOf(next))) {
    while (at < buffer1[0]) kept[at++] = next[to++];
    const [end, nextEnd] = [at + buffer1[1], to + buffer2[1]];
    const isOne = buffer1[1] === 1 && buffer2[1] === 1;
    for (; isChanging && at < end; at++) {
      const before = old[at]?.text ?? "";
      const left = next.slice(to, nextEnd);
      const found = isOne ? 0 : left.findIndex((piece) => isAlike(piece.text, before));
      if (found < 0) continue;
      const others = textsOf(old.slice(at + 1, end));
      const count = countParts(before, textsOf(left.slice(found)), others);
      added[at] = left.slice(0, found);
      kept[at] = left[found];
      rest[at] = left.slice(found + 1, found + count);
      to += found + count;
    }
    added[at] = next.slice(to, nextEnd);
    [at, to] = [end, nextEnd];
  }
  while (at < old.length) kept[at++] = next[to++];
  return { kept, rest, added };
}

/** Of the first pieces, how many the old one was divided into: each has more of its words, and is none of the others. */
function countParts(before: string, pieces: readonly string[], others: readonly string[]): number {
  const missing = new Set(wordsOf(before));
  let count = 0;
  for (const piece of pieces) {
    const known = missing.size;
    for (const word of wordsOf(piece)) missing.delete(word);
    const isPart = missing.size < known && !others.some((other) => isAlike(piece, other));
    if (count > 0 && !isPart) break;
    count++;
    if (missing.size === 0) break;
  }
  return count;
}

const wordsOf = (text: string): string[] => text.match(/[\p{L}\p{N}]+/gu) ?? [];

/** The texts share half of their words, or one begins with the other. Without words they have to look alike. */
export function isAlike(text: string, other: string): boolean {
  if (text && other && (text.startsWith(other) || other.startsWith(text))) return true;
  const [words, otherWords] = [new Set(wordsOf(text)), new Set(wordsOf(other))];
  if (words.size + otherWords.size === 0) return shapeOf(text) === shapeOf(other);
  const shared = [...words].filter((word) => otherWords.has(word)).length;
  return shared > 0 && shared * 2 >= Math.min(words.size, otherWords.size);
}

/** The line below the head of a table is as long as what stands in it. */
const shapeOf = (text: string) => text.replace(/\s+/g, "").replace(/-+/g, "-");
