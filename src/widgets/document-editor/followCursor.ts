import { diffIndices } from "node-diff3";

/** Words and the gaps between them. */
export const splitWords = (text: string): string[] => text.match(/\s+|\S+/g) ?? [];

/** Gaps all look alike, so each is told by the word before it. */
export const tellGaps = (words: readonly string[]): string[] =>
  words.map((word, at) => (word.trim() ? word : `${words[at - 1]}${word}`));

/** Where a place in a text is after others have changed it. What they have added right there stands behind it. */
export function followCursor(before: string, after: string, place: number): number {
  const [old, next] = [splitWords(before), splitWords(after)];
  const lengthOf = (words: string[], to: number) => words.slice(0, to).join("").length;
  let moved = place;
  for (const { buffer1, buffer2 } of diffIndices(tellGaps(old), tellGaps(next))) {
    const start = lengthOf(old, buffer1[0]);
    const end = lengthOf(old, buffer1[0] + buffer1[1]);
    if (start >= place) break;
    const newStart = lengthOf(next, buffer2[0]);
    const newEnd = lengthOf(next, buffer2[0] + buffer2[1]);
    moved = place < end ? Math.min(newStart + place - start, newEnd) : newEnd + place - end;
  }
  return moved;
}
