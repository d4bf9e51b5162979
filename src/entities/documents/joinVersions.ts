import { mergeText } from "@/shared/lib/merge/mergeText";

/** A text as somebody has saved it. */
export interface Version {
  text: string;
  at: number;
  /** Null: nobody knows, or he may write in several windows. */
  by: string | null;
  /** What it was written upon, where that is known. */
  before?: string;
}

/** An unsaved text saves itself after so long. */
export const SAVE_DELAY_MS = 3000;

/**
 * What several people have written together, from the versions that they have saved, oldest first. Each saves the whole
 * text: who does so in the same moment as another hasn't read him, and takes his words back without knowing. So each
 * version counts as a change of the text that it was most likely written upon. Everybody comes to the same result.
 */
export function joinVersions(versions: readonly Version[]): string {
  const joined: string[] = [];
  versions.forEach((version, at) => {
    const newest = joined[at - 1] ?? version.text;
    const before = version.before ?? findOrigin(versions.slice(0, at), joined, version);
    joined.push(at === 0 ? version.text : mergeText(before, version.text, newest));
  });
  return joined.at(-1) ?? "";
}

/** The newest one if it is all there, else that which differs least among those that may have been the newest then. */
function findOrigin(earlier: readonly Version[], joined: readonly string[], version: Version): string {
  const newest = joined.at(-1) ?? "";
  if (!hasLost(newest, version.text)) return newest;
  const origins = [newest];
  for (const [at, { text, by, at: savedAt }] of [...earlier.entries()].reverse()) {
    origins.push(text);
    // Everybody knows his own, and has read what was saved long before.
    if ((by !== null && by === version.by) || savedAt < version.at - SAVE_DELAY_MS) break;
    origins.push(joined[at - 1] ?? text);
  }
  const differences = origins.map((origin) => countDifferences(origin, version.text));
  return origins[differences.indexOf(Math.min(...differences))] ?? newest;
}

/** In words. */
function countDifferences(text: string, next: string): number {
  const added = new Map<string, number>();
  for (const word of wordsOf(next)) added.set(word, (added.get(word) ?? 0) + 1);
  const lost = wordsOf(text).filter((word) => {
    const count = added.get(word) ?? 0;
    if (count > 0) added.set(word, count - 1);
    return count === 0;
  });
  const left = [...added].filter(([, count]) => count > 0);
  // One that was typed on since is no other word.
  const [word, ...others] = lost;
  const isTypedOn = others.length === 0 && word && left.some(([longer]) => longer.startsWith(word));
  return lost.length + left.reduce((sum, [, count]) => sum + count, 0) - (isTypedOn ? 1.5 : 0);
}

/** Whether words are missing in the next text. */
export function hasLost(text: string, next: string): boolean {
  const words = new Set(wordsOf(next));
  return wordsOf(text).some((word) => !words.has(word));
}

const wordsOf = (text: string): string[] => text.split(/\s+/).filter(Boolean);
