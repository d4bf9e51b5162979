import type { LanguageCode } from "@/shared/lib/i18n/languages";
import { currentLanguage } from "@/shared/lib/i18n/translate";
import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { foldText } from "@/shared/lib/text/foldText";

export interface EmojiRecord {
  unicode: string;
  hexcode: string;
  label: string;
  tags: readonly string[];
  shortcodes: readonly string[];
  group: number;
  order: number;
  /** In other skin tones, from light to dark. */
  skins?: readonly { unicode: string; hexcode: string; label: string }[];
}

export type EmojiSearchIndex = readonly {
  record: EmojiRecord;
  label: string;
  tags: readonly string[];
  shortcodes: readonly string[];
}[];

/** Skin tones and hair by themselves. */
const PARTS_GROUP = 2;
const SEARCH_LIMIT = 48;

const loadRussian = () => import("emojibase-data/ru/compact.json");
const loadEnglish = () => import("emojibase-data/en/compact.json");
type CompactEmoji = Awaited<ReturnType<typeof loadRussian>>["default"][number];
/** There are no names in Uzbek and Arabic. */
const NAMES = { ru: loadRussian, uz: loadRussian, en: loadEnglish, ar: loadEnglish };

const catalogues = new Map<LanguageCode, Promise<EmojiRecord[]>>();

/** All emoji, named in the language of the interface. */
export function loadEmojiRecords(): Promise<EmojiRecord[]> {
  const language = currentLanguage();
  let catalogue = catalogues.get(language);
  if (!catalogue) {
    catalogue = loadCatalogue(language);
    catalogues.set(language, catalogue);
    catalogue.catch(() => catalogues.delete(language));
  }
  return catalogue;
}

async function loadCatalogue(language: LanguageCode): Promise<EmojiRecord[]> {
  const [names, shortcodes] = await Promise.all([
    importWithRetry(NAMES[language]),
    importWithRetry(() => import("emojibase-data/en/shortcodes/emojibase.json")),
  ]);
  return names.default
    .flatMap((emoji) => toRecord(emoji, shortcodes.default[emoji.hexcode]) ?? [])
    .sort((a, b) => a.group - b.group || a.order - b.order);
}

function toRecord(emoji: CompactEmoji, shortcodes: string | string[] = []): EmojiRecord | null {
  const { unicode, hexcode, label, group, order = 0, tags = [], skins } = emoji;
  if (group === undefined || group === PARTS_GROUP) return null;
  return { unicode, hexcode, label, tags, shortcodes: [shortcodes].flat(), group, order, skins };
}

export function buildEmojiSearchIndex(records: readonly EmojiRecord[]): EmojiSearchIndex {
  return records.map((record) => ({
    record,
    label: foldText(record.label),
    tags: record.tags.map(foldText),
    shortcodes: record.shortcodes.map(foldText),
  }));
}

/** The best matches first. A colon may stand before the query. */
export function searchEmoji(index: EmojiSearchIndex, query: string, limit = SEARCH_LIMIT): EmojiRecord[] {
  const wanted = foldText(query.trim().replace(/^:/, ""));
  if (!wanted) return [];
  return index
    .map((entry) => ({ record: entry.record, score: scoreOf(entry, wanted) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || a.record.order - b.record.order)
    .slice(0, limit)
    .map(({ record }) => record);
}

/** For what is being typed into a message, where ":DD" is a laugh, and no middle finger. */
export function searchEmojiByBeginning(index: EmojiSearchIndex, typed: string, limit: number): EmojiRecord[] {
  const wordBegins = new RegExp(`(^|[^\\p{L}\\p{N}])${foldText(typed).replaceAll("+", "\\+")}`, "u");
  const offered = index.filter(({ label, tags, shortcodes }) =>
    [label, ...tags, ...shortcodes].some((text) => wordBegins.test(text)),
  );
  return searchEmoji(offered, typed, limit);
}

function scoreOf({ label, tags, shortcodes }: EmojiSearchIndex[number], wanted: string): number {
  const begins = (text: string) => text.startsWith(wanted);
  const contains = (text: string) => text.includes(wanted);
  if (shortcodes.includes(wanted)) return 5;
  if (shortcodes.some(begins)) return 4;
  // Whoever types "суп" wants soup, and no superhero.
  const words = label.split(/[^\p{L}\p{N}]+/u);
  if (words[0] === wanted) return 3.9;
  if (tags.includes(wanted)) return 3.8;
  if (words.includes(wanted)) return 3.7;
  if (begins(label)) return 3.5;
  if (tags.some(begins)) return 3;
  if (contains(label)) return 2;
  if (tags.some(contains)) return 1.5;
  return shortcodes.some(contains) ? 1 : 0;
}

/** The emoji in a skin tone from 1 to 5; 0 is the one without a tone. */
export function applySkinTone({ unicode, skins }: EmojiRecord, tone: number): string {
  return skins?.[tone - 1]?.unicode ?? unicode;
}
