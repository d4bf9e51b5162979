// Says what the dictionaries lack or hold in vain. With a language, and perhaps folders, it lists what has
// no translation yet, ready to be filled: node --import tsx scripts/checkTexts.ts uz src/features/sign-in
import ar from "../src/locales/ar.ts";
import en from "../src/locales/en.ts";
import { RU_DICTIONARY as ru } from "../src/locales/ru.ts";
import "../src/locales/ruCalls.ts";
import "../src/locales/ruDocuments.ts";
import "../src/locales/ruWallet.ts";
import uz from "../src/locales/uz.ts";
import { collectInterfaceTexts } from "./interfaceTexts.ts";

/** Russian texts are the keys; Arabic has what its readers meet first. */
const DICTIONARIES: Record<string, { texts: Record<string, string>; isWhole: boolean }> = {
  ru: { texts: ru, isWhole: false },
  en: { texts: en, isWhole: true },
  uz: { texts: uz, isWhole: true },
  ar: { texts: ar, isWhole: false },
};

const FORM = /_(?:zero|one|two|few|many|other)$/;
const isDotted = (key: string) => /^[\w.]+$/.test(key);
const { texts, hardCoded } = collectInterfaceTexts(new Set(Object.keys(ru).filter(isDotted)));

const hasRussianForms = (key: string) => `${key}_few` in ru;
/** A number stands right before what it counts. */
const countsNouns = (key: string) =>
  /(?<!ещё )\{\{count\}\} [а-яё]{4}/.test(key) && texts.get(key)?.isCounted;
const hasForms = (key: string) => hasRussianForms(key) || countsNouns(key);

/** Uzbek nouns stay as they are after a number, so one form may serve there. */
function neededEntries(language: string, key: string): string[] {
  const { texts: dictionary = {} } = DICTIONARIES[language] ?? {};
  const contexts = [...(texts.get(key)?.contexts ?? [])].map((context) => `${key}|${context}`);
  if (!hasForms(key) || (language === "uz" && dictionary[key])) return [key, ...contexts];
  const { pluralCategories } = new Intl.PluralRules(language).resolvedOptions();
  return [...pluralCategories.map((form) => `${key}_${form}`), ...contexts];
}

const missingIn = (language: string, folders: string[] = []) =>
  [...texts]
    .filter(([, { place }]) => !folders.length || folders.some((folder) => place.startsWith(folder)))
    .flatMap(([key]) => neededEntries(language, key))
    .filter((entry) => !DICTIONARIES[language]?.texts[entry]);

/** Placeholders and tags, which a translation keeps whatever their order. */
const marksOf = (text: string) => [...text.matchAll(/\{\{\w+\}\}|<\w+\/>/g)].map(String).sort().join(" ");

function problemsOf(language: string): string[] {
  const { texts: dictionary = {}, isWhole } = DICTIONARIES[language] ?? {};
  const missing = isWhole ? missingIn(language) : [];
  const problems = missing.slice(0, 10).map((entry) => `lacks ${JSON.stringify(entry)}`);
  if (missing.length > 10) problems.push(`lacks ${missing.length - 10} more`);
  for (const [entry, text] of Object.entries(dictionary)) {
    const key = entry.replace(FORM, "").replace(/\|\w+$/, "");
    const known = texts.has(entry) ? entry : key;
    const expected = marksOf(ru[known] ?? known);
    // "One day left" needs no number.
    const isSpelledOut = /_(?:zero|one|two)$/.test(entry) && marksOf(`${text} {{count}}`) === expected;
    if (!texts.has(known)) problems.push(`holds what no text uses any more: ${JSON.stringify(entry)}`);
    else if (marksOf(text) !== expected && !isSpelledOut) {
      problems.push(`has other placeholders or tags (${expected || "none"}) in ${JSON.stringify(entry)}`);
    }
    if (isWhole && /[а-яё]/i.test(text)) problems.push(`left Russian in ${JSON.stringify(entry)}`);
  }
  return problems.map((problem) => `${language} ${problem}`);
}

const [language, ...folders] = process.argv.slice(2);
if (language) {
  for (const entry of missingIn(language, folders)) {
    console.log(`  ${JSON.stringify(entry)}: "",${isDotted(entry) ? ` // ${ru[entry]}` : ""}`);
  }
} else {
  const problems = [
    ...hardCoded.map((text) => `outside of t and translate: ${text}`),
    ...[...texts.keys()]
      .filter((key) => (isDotted(key) && !ru[key]) || (countsNouns(key) && !hasRussianForms(key)))
      .map((key) => `ru lacks ${isDotted(key) ? "" : "the plural forms of "}${JSON.stringify(key)}`),
    ...Object.keys(DICTIONARIES).flatMap(problemsOf),
  ];
  if (problems.length) {
    console.error(problems.join("\n"));
    console.error("\nList all that a language lacks: node --import tsx scripts/checkTexts.ts en");
  }
  process.exit(problems.length ? 1 : 0);
}
