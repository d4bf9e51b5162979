import { readLocal, readLocalJson, writeLocal, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asText, parseList } from "@/shared/lib/wire/fields";

const RECENTS_KEY = "qlo:emoji-recents";
const TONE_KEY = "qlo:emoji-skin-tone";
const MAX_RECENTS = 32;

/** The last one first, each in the tone in which it was chosen. */
export const readRecentEmoji = (): string[] => parseList(readLocalJson(RECENTS_KEY), asText);

export function recordRecentEmoji(emoji: string): string[] {
  const recents = [emoji, ...readRecentEmoji().filter((other) => other !== emoji)].slice(0, MAX_RECENTS);
  writeLocalJson(RECENTS_KEY, recents);
  return recents;
}

/** From 1 (light) to 5 (dark); 0 is no tone. */
export function readEmojiSkinTone(): number {
  const stored = readLocal(TONE_KEY) ?? "";
  return /^[0-5]$/.test(stored) ? Number(stored) : 0;
}

export const writeEmojiSkinTone = (tone: number) => void writeLocal(TONE_KEY, String(tone));
