import { type Jurisdiction, readJurisdictionChoice } from "@/shared/config/jurisdictionStorage";
import { readLocal, writeLocal } from "@/shared/lib/storage/localStore";

export interface SignInCountry {
  id: string;
  name: string;
  flag: string;
  /** Country calling code; null where the user types it. */
  dial: string | null;
  /** Layout of the national number: "#" stands for a digit. */
  mask: string | null;
  jurisdiction: Jurisdiction;
}

const RUSSIA: SignInCountry = {
  id: "RU",
  name: "Россия",
  flag: "🇷🇺",
  dial: "7",
  mask: "### ###-##-##",
  jurisdiction: "ru",
};

const UZBEKISTAN: SignInCountry = {
  id: "UZ",
  name: "Узбекистан",
  flag: "🇺🇿",
  dial: "998",
  mask: "## ###-##-##",
  jurisdiction: "uz",
};

export const OTHER_COUNTRY: SignInCountry = {
  id: "OTHER",
  name: "Другая страна",
  flag: "🌐",
  dial: null,
  mask: null,
  jurisdiction: "other",
};

export const SIGN_IN_COUNTRIES = [RUSSIA, UZBEKISTAN, OTHER_COUNTRY];

export const findCountry = (id: string | null): SignInCountry | undefined =>
  SIGN_IN_COUNTRIES.find((country) => country.id === id);

const LAST_CHOSEN_KEY = "qlo.login.country.v1";

export const rememberCountry = ({ id }: SignInCountry): void => void writeLocal(LAST_CHOSEN_KEY, id);

export function initialCountry(): SignInCountry {
  const jurisdiction = readJurisdictionChoice();
  return (
    findCountry(readLocal(LAST_CHOSEN_KEY)) ??
    SIGN_IN_COUNTRIES.find((country) => country.jurisdiction === jurisdiction) ??
    guessSignInCountry(
      readTimeZone(),
      navigator.languages?.length ? navigator.languages : [navigator.language],
    )
  );
}

const RUSSIAN_TIME_ZONES = new Set([
  "W-SU",
  ...[
    "Kaliningrad",
    "Moscow",
    "Simferopol",
    "Kirov",
    "Volgograd",
    "Astrakhan",
    "Saratov",
    "Ulyanovsk",
    "Samara",
  ].map((city) => `Europe/${city}`),
  ...[
    "Yekaterinburg",
    "Omsk",
    "Novosibirsk",
    "Barnaul",
    "Tomsk",
    "Novokuznetsk",
    "Krasnoyarsk",
    "Irkutsk",
    "Chita",
    "Yakutsk",
    "Khandyga",
    "Vladivostok",
    "Ust-Nera",
    "Magadan",
    "Sakhalin",
    "Srednekolymsk",
    "Kamchatka",
    "Anadyr",
  ].map((city) => `Asia/${city}`),
]);

const UZBEK_TIME_ZONES = new Set(["Asia/Tashkent", "Asia/Samarkand"]);

/** Where the device is tells more than which languages its owner reads. */
export function guessSignInCountry(timeZone: string | null, languages: readonly string[]): SignInCountry {
  if (timeZone && RUSSIAN_TIME_ZONES.has(timeZone)) return RUSSIA;
  if (timeZone && UZBEK_TIME_ZONES.has(timeZone)) return UZBEKISTAN;
  for (const tag of languages) {
    const region = tag.split("-").find((part, index) => index > 0 && /^[a-z]{2}$/i.test(part));
    const country = findCountry(region?.toUpperCase() ?? null);
    if (country) return country;
  }
  return OTHER_COUNTRY;
}

function readTimeZone(): string | null {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone;
  } catch {
    return null;
  }
}
