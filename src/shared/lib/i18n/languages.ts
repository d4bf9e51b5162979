import { RU_DICTIONARY } from "@/locales/ru";

/** Flat: dots and colons are ordinary characters. Plural forms end in "_few", contexts in "|context". */
export type TranslationDictionary = Record<string, string>;

const SUPPORTED_LANGUAGES = ["ru", "en", "uz", "ar"] as const;
export type LanguageCode = (typeof SUPPORTED_LANGUAGES)[number];

/** Offered in the picker and taken from the browser; Arabic applies only when it was stored. */
export const SELECTABLE_LANGUAGES = ["ru", "en", "uz"] as const satisfies readonly LanguageCode[];

export interface LanguageInfo {
  nativeLabel: string;
  dir: "ltr" | "rtl";
  intlTag: string;
  /** The first day of the week, as `Date.getDay` counts them. */
  weekStart: number;
  loadMessages: () => Promise<TranslationDictionary>;
}

const SUNDAY = 7;

/** Some systems add what dates refuse: "en-US@posix", or "en-US-u-hc-h12" before a clock of our own. */
const PLAIN_ENGLISH = /^en(-[a-z]{4})?(-([a-z]{2}|\d{3}))?(?![a-z\d])/i;

/** London and New York write their dates and begin their weeks differently: the browser knows where it is. */
export function englishOf(browserLanguages: readonly string[] = []) {
  const [intlTag = "en-US"] = browserLanguages.flatMap((tag) => PLAIN_ENGLISH.exec(tag)?.[0] ?? []);
  const locale: Intl.Locale & { getWeekInfo?(): { firstDay: number } } = new Intl.Locale(intlTag);
  // Not every browser knows the weeks.
  const firstDay = locale.getWeekInfo?.().firstDay ?? (locale.maximize().region === "US" ? SUNDAY : 1);
  return { intlTag, weekStart: firstDay % SUNDAY };
}

export const LANGUAGES: Record<LanguageCode, LanguageInfo> = {
  ru: {
    nativeLabel: "Русский",
    dir: "ltr",
    intlTag: "ru-RU",
    weekStart: 1,
    loadMessages: async () => RU_DICTIONARY,
  },
  en: {
    nativeLabel: "English",
    dir: "ltr",
    ...englishOf(globalThis.navigator?.languages),
    loadMessages: async () => (await import("@/locales/en")).default,
  },
  uz: {
    nativeLabel: "Oʻzbekcha",
    dir: "ltr",
    intlTag: "uz-Latn-UZ",
    weekStart: 1,
    loadMessages: async () => (await import("@/locales/uz")).default,
  },
  ar: {
    nativeLabel: "العربية",
    dir: "rtl",
    intlTag: "ar",
    weekStart: 6,
    loadMessages: async () => (await import("@/locales/ar")).default,
  },
};

export function isSupportedLanguage(value: unknown): value is LanguageCode {
  return SUPPORTED_LANGUAGES.some((code) => code === value);
}
