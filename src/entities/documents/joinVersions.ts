import { diffIndices } from "node-diff3";
import { mergeText } from "@/shared/lib/merge/mergeText";

/** A text as somebody has saved it. */
export interface Version {
  text: string;
  at: number;
  /** Null: nobody knows, or he may write in several windows. */
  by: string | null;
  /** What it was written upon, where that is known. */
  before?: string;
  /** Heard without its time: `at` is that of the one before it. */
  isUntimed?: boolean;
}

/** An unsaved text saves itself after so long. */
export const SAVE_DELAY_MS = 3000;
/** On a bad line. */
const LONGEST_SAVE_MS = 15_000;
/** Whoever corrects what another has just written takes out no more. */
const FEW_WORDS = 3;

/**
 * What several people have written together, from the versions that they have saved, oldest first. Each saves the whole
 * text: who does so in the same moment as another hasn't read him, and takes his words back without knowing. So each
 * version counts as a change of the text that it was most likely written upon. Everybody comes to the same result.
 *
 *   Anna   "хлеб"
 *   Vera   "хлеб сыр"
 *   Anna   "белый хлеб"       She hasn't read Vera, and has added one word to "хлеб": together "белый хлеб сыр".
 *   Vera   "белый хлеб мёд"   She knows her own "сыр", so she has replaced it.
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
  const { lost } = compareWords(newest, version.text);
  if (lost === 0) return newest;
  const own = version.by === null ? -1 : earlier.findLastIndex(({ by }) => by === version.by);
  const readWithinMs = lost > FEW_WORDS ? LONGEST_SAVE_MS : SAVE_DELAY_MS;
  const origins = [newest];
  for (let at = earlier.length - 1; at >= 0; at--) {
    const { text, at: savedAt } = earlier[at] as Version;
    // Nobody saves what is there already.
    if (text !== version.text) {
      origins.push(joined[at] ?? text);
      // Whoever has just come to it knows no more than the service had.
      if (own < 0 || at === own) origins.push(text);
    }
    // Everybody knows his own, and has read what was saved long before.
    if (at === own || savedAt < version.at - readWithinMs) break;
  }
  const differences = origins.map((origin) => {
    const { lost, added } = compareWords(origin, version.text);
    return lost + added;
  });
  return origins[differences.indexOf(Math.min(...differences))] ?? newest;
}

/** Whether words are missing in the next text. */
export const hasLost = (text: string, next: string): boolean => compareWords(text, next).lost > 0;

/** How many words have gone, and how many have come. Only lines that differ are looked at closely. */
function compareWords(text: string, next: string): { lost: number; added: number } {
  const count = { lost: 0, added: 0 };
  for (const lines of diffIndices(text.split("\n"), next.split("\n"))) {
    const [old, now] = [lines.buffer1Content, lines.buffer2Content].map((all) => wordsOf(all.join("\n")));
    for (const { buffer1, buffer2 } of diffIndices(old ?? [], now ?? [])) {
      count.lost += buffer1[1];
      count.added += buffer2[1];
    }
  }
  return count;
}

/** And breaks between paragraphs. A box and the word behind it are one: other boxes look the same. */
const wordsOf = (text: string): string[] => text.match(/\[[ x]\]\s+\S+|\S+|\n{2,}/gi) ?? [];
