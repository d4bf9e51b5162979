import type { Locale } from "date-fns";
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
  loadMessages: () => Promise<TranslationDictionary>;
  loadDateFnsLocale: () => Promise<Locale>;
}

export const LANGUAGES: Record<LanguageCode, LanguageInfo> = {
  ru: {
    nativeLabel: "Русский",
    dir: "ltr",
    intlTag: "ru-RU",
    loadMessages: async () => RU_DICTIONARY,
    loadDateFnsLocale: async () => (await import("date-fns/locale/ru")).ru,
  },
  en: {
    nativeLabel: "English",
    dir: "ltr",
    intlTag: "en-US",
    loadMessages: async () => (await import("@/locales/en")).default,
    loadDateFnsLocale: async () => (await import("date-fns/locale/en-US")).enUS,
  },
  uz: {
    nativeLabel: "Oʻzbekcha",
    dir: "ltr",
    intlTag: "uz-Latn-UZ",
    loadMessages: async () => (await import("@/locales/uz")).default,
    loadDateFnsLocale: async () => (await import("date-fns/locale/uz")).uz,
  },
  ar: {
    nativeLabel: "العربية",
    dir: "rtl",
    intlTag: "ar",
    loadMessages: async () => (await import("@/locales/ar")).default,
    loadDateFnsLocale: async () => (await import("date-fns/locale/ar")).ar,
  },
};

export function isSupportedLanguage(value: unknown): value is LanguageCode {
  return SUPPORTED_LANGUAGES.some((code) => code === value);
}
