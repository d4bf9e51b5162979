import { RU_DICTIONARY } from "@/locales/ru";
import { loadAfterStart } from "../react/afterStart";
import { isSupportedLanguage, LANGUAGES, type LanguageCode, type TranslationDictionary } from "./languages";

/** Those in use: Russian, which stands in for what others lack, and what was chosen since the start. */
const dictionaries = new Map<string, TranslationDictionary>([["ru", RU_DICTIONARY]]);
const subscribers = new Set<() => void>();

/** Texts that nobody meets on the first page. */
export const laterTexts = loadAfterStart(async () => {
  const { default: texts } = await import("@/locales/ruLater");
  return Object.assign(RU_DICTIONARY, texts);
});
let language = "ru";

/** The language of all texts. Choosing one, with all that belongs to it, is up to the language store. */
export const translations = {
  get language(): string {
    return language;
  },
  find(key: string, values: Record<string, unknown>): string {
    const text = findText(language, key, values) || findText("ru", key, values) || key;
    return text.replace(/\{\{(\w+)\}\}/g, (_, name) => String(values[name] ?? ""));
  },
  changeLanguage(code: string): void {
    language = code;
    tellSubscribers();
  },
  addTexts(code: string, texts: TranslationDictionary): void {
    dictionaries.set(code, { ...dictionaries.get(code), ...texts });
    tellSubscribers();
  },
  removeTexts(code: string): void {
    dictionaries.delete(code);
  },
  subscribe(notify: () => void): () => void {
    subscribers.add(notify);
    return () => subscribers.delete(notify);
  },
};

function tellSubscribers() {
  for (const notify of subscribers) notify();
}

/**
 * The text in the current language, else in Russian, else the key itself. `values` fill the "{{name}}"
 * places; `count` also chooses the plural form and `context` the meaning.
 */
export function translate(key: string, values: Record<string, unknown> = {}): string {
  return translations.find(key, values);
}

function findText(code: string, key: string, { count, context }: Record<string, unknown>) {
  const texts = dictionaries.get(code);
  if (!texts) return;
  const endings = typeof count === "number" ? [`_${pluralRulesOf(code).select(count)}`, ""] : [""];
  if (count === 0) endings.unshift("_zero");
  for (const meaning of context ? [`${key}|${context}`, key] : [key]) {
    const found = endings.find((ending) => texts[meaning + ending]);
    if (found !== undefined) return texts[meaning + found];
  }
}

const pluralRules = new Map<string, Intl.PluralRules>();

function pluralRulesOf(code: string): Intl.PluralRules {
  const rules = pluralRules.get(code) ?? new Intl.PluralRules(code);
  pluralRules.set(code, rules);
  return rules;
}

export async function loadLanguageBundle(code: LanguageCode): Promise<void> {
  if (!dictionaries.has(code)) translations.addTexts(code, await LANGUAGES[code].loadMessages());
}

export function currentLanguage(): LanguageCode {
  return isSupportedLanguage(language) ? language : "ru";
}

/** The locale tag for numbers and dates, with the 24-hour clock. */
export const getIntlLocale = () => `${LANGUAGES[currentLanguage()].intlTag}-u-hc-h23`;
