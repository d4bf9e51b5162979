import { diffIndices } from "node-diff3";

/** What became of each old piece, and what was added before it. With `isChanging` a piece may read otherwise now. */
export function followPieces<Piece extends { text: string }>(
  old: readonly Piece[],
  next: readonly Piece[],
  isChanging: boolean,
) {
  const kept: (Piece | undefined)[] = [];
  const added: Piece[][] = [];
  const textsOf = (pieces: readonly Piece[]) => pieces.map(({ text }) => text);
  let [at, to] = [0, 0];
  for (const { buffer1, buffer2 } of diffIndices(textsOf(old), textsOf(next))) {
    while (at < buffer1[0]) kept[at++] = next[to++];
    const [end, nextEnd] = [at + buffer1[1], to + buffer2[1]];
    const isOne = buffer1[1] === 1 && buffer2[1] === 1;
    for (; isChanging && at < end; at++) {
      const left = next.slice(to, nextEnd);
      const found = isOne ? 0 : left.findIndex((piece) => isAlike(piece.text, old[at]?.text ?? ""));
      if (found < 0) continue;
      added[at] = left.slice(0, found);
      kept[at] = left[found];
      to += found + 1;
    }
    added[at] = next.slice(to, nextEnd);
    [at, to] = [end, nextEnd];
  }
  while (at < old.length) kept[at++] = next[to++];
  return { kept, added };
}

/** The texts share half of their words, or one begins with the other. */
export function isAlike(text: string, other: string): boolean {
  if (text && other && (text.startsWith(other) || other.startsWith(text))) return true;
  const wordsOf = (text: string): ReadonlySet<string> => new Set(text.match(/[\p{L}\p{N}]+/gu));
  const [words, otherWords] = [wordsOf(text), wordsOf(other)];
  const shared = [...words].filter((word) => otherWords.has(word)).length;
  return shared > 0 && shared * 2 >= Math.min(words.size, otherWords.size);
}
