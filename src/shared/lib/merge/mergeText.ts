import { diff3MergeRegions } from "node-diff3";

/** What a text is taken apart into: its paragraphs, or the words of one. */
interface Pieces {
  gap: RegExp;
  /** Before a piece that began its text and doesn't any more. */
  glue: string;
}

interface Piece {
  /** What stands before it. */
  gap: string;
  text: string;
}

const PARAGRAPHS: Pieces = { gap: /(\n{2,})/, glue: "\n\n" };
const WORDS: Pieces = { gap: /(\s+)/, glue: " " };

/**
 * What two people have made of one text, both since `before`. Where they have changed the same words, both versions
 * stand, `mine` first: nothing that somebody wrote is lost.
 */
export function mergeText(before: string, mine: string, newest: string): string {
  if (mine === before || mine === newest) return newest;
  if (newest === before) return mine;
  return merge(before, mine, newest, PARAGRAPHS);
}

function merge(before: string, mine: string, newest: string, pieces: Pieces): string {
  const own = takeApart(mine, pieces);
  const old = takeApart(before, pieces);
  const theirs = takeApart(newest, pieces);
  const sources = { a: own, o: old, b: theirs };
  const merged = diff3MergeRegions(textsOf(own), textsOf(old), textsOf(theirs)).flatMap((region) => {
    if (region.stable) {
      const { buffer, bufferStart, bufferLength } = region;
      return sources[buffer].slice(bufferStart, bufferStart + bufferLength);
    }
    const changed = own.slice(region.aStart, region.aStart + region.aLength);
    const heard = theirs.slice(region.bStart, region.bStart + region.bLength);
    // One has only deleted here, or has the other's words already.
    if (hasAll(region.oContent, changed) || hasAll(textsOf(heard), changed)) return heard;
    if (hasAll(region.oContent, heard) || hasAll(textsOf(changed), heard)) return changed;
    if (pieces === WORDS || region.oLength === 0) return [...changed, ...heard];
    const base = old.slice(region.oStart, region.oStart + region.oLength);
    const [first] = changed;
    const text = merge(joined(base, pieces), joined(changed, pieces), joined(heard, pieces), WORDS);
    return [{ gap: first?.gap ?? "", text }];
  });
  // Somebody may be in the middle of a sentence.
  const end = /\s*$/.exec(mine)?.[0] ?? "";
  return joined(merged, pieces).trimEnd() + end;
}

function takeApart(text: string, { gap }: Pieces): Piece[] {
  const parts = text.split(gap);
  return parts.flatMap((part, at) => (at % 2 === 0 && part ? { gap: parts[at - 1] ?? "", text: part } : []));
}

const joined = (parts: readonly Piece[], { glue }: Pieces): string =>
  parts.map(({ gap, text }, at) => (at === 0 ? text : (gap || glue) + text)).join("");

const textsOf = (pieces: readonly Piece[]) => pieces.map(({ text }) => text);

const hasAll = (texts: readonly string[], sought: readonly Piece[]): boolean =>
  sought.every(({ text }) => texts.includes(text));
