import { asNonBlankText, asRecord } from "../wire/fields";
import { currentLanguage } from "./translate";

/** What somebody else's catalog says, by language. */
export type LocalizedTexts = Readonly<Record<string, string>>;

/** One text alone is Russian. */
export function parseLocalizedTexts(value: unknown): LocalizedTexts | null {
  if (typeof value === "string") return value ? { ru: value } : null;
  const texts = Object.entries(asRecord(value) ?? {}).flatMap(([code, sent]) => {
    const text = asNonBlankText(sent);
    return text === null ? [] : [[code, text] as const];
  });
  return texts.length > 0 ? Object.fromEntries(texts) : null;
}

/** In the language of the interface, else in Russian, English or the first there is. */
export function pickLocalizedText(
  texts: LocalizedTexts | null,
  language: string = currentLanguage(),
): string | null {
  if (!texts) return null;
  const found = [texts[language], texts.ru, texts.en, ...Object.values(texts)];
  return found.find((text) => text?.trim()) ?? null;
}
