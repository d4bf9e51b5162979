import { digitsOf, plainDigits } from "@/shared/lib/text/plainDigits";
import { OTHER_COUNTRY, SIGN_IN_COUNTRIES, type SignInCountry } from "./countries";

const LONGEST_NUMBER = 15;

/** They come along with a number that is copied from a text. */
const DIRECTION_MARKS = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/** The digits after the country code, as many as a number may have. A "00" is the "+" that stands there already. */
export function cleanNationalDigits(text: string, { dial }: SignInCountry): string {
  return digitsOf(text)
    .replace(/^00/, "")
    .slice(0, dial ? Math.max(4, LONGEST_NUMBER - dial.length) : LONGEST_NUMBER);
}

/** Many type their whole number behind the country code that is there already. */
export function dropTypedCountryCode(digits: string, { dial, mask }: SignInCountry): string {
  const length = digitsOf(mask?.replaceAll("#", "0") ?? "").length;
  const typed = normalizeSignInPhone(digits).replace("+", "");
  return dial && length && typed.length === dial.length + length && typed.startsWith(dial)
    ? typed.slice(dial.length)
    : digits;
}

/** Separators stand only before a digit, so that the last character can always be deleted. */
export function formatNationalNumber(digits: string, { mask }: SignInCountry): string {
  let text = "";
  let used = 0;
  for (const place of mask ?? "") {
    if (used === digits.length) break;
    text += place === "#" ? digits[used++] : place;
  }
  return text + digits.slice(used);
}

export const maskPlaceholder = ({ mask }: SignInCountry): string => mask?.replaceAll("#", "0") ?? "";

export const fullPhoneNumber = (digits: string, { dial }: SignInCountry): string => `+${dial ?? ""}${digits}`;

export const nationalPart = (text: string, { dial }: SignInCountry): string =>
  digitsOf(text).slice(dial?.length ?? 0);

/** What a pasted number says about its country; null when it is best left to the field itself. */
export function readPastedNumber(
  pasted: string,
  current: SignInCountry,
): { country: SignInCountry; digits: string } | null {
  const text = normalizeSignInPhone(pasted);
  const digits = digitsOf(text);
  const isInternational = text.startsWith("+");
  if (!digits) return null;
  // A whole national number may begin like some country's code.
  if (!isInternational && digits.length === digitsOf(maskPlaceholder(current)).length) return null;
  const country = countryByDialPrefix(digits);
  if (country === OTHER_COUNTRY && !isInternational) return null;
  return { country, digits: cleanNationalDigits(nationalPart(digits, country), country) };
}

/** The longer code wins. */
function countryByDialPrefix(digits: string): SignInCountry {
  const matches = SIGN_IN_COUNTRIES.filter(({ dial }) => dial && digits.startsWith(dial));
  matches.sort((a, b) => (b.dial?.length ?? 0) - (a.dial?.length ?? 0));
  return matches[0] ?? OTHER_COUNTRY;
}

/** Russians write their own numbers with an 8 in place of the country code. */
export function normalizeSignInPhone(text: string): string {
  const phone = plainDigits(text).replace(DIRECTION_MARKS, "").trim().replace(/^00/, "+");
  const digits = digitsOf(phone);
  return !phone.startsWith("+") && /^8\d{10}$/.test(digits) ? `+7${digits.slice(1)}` : phone;
}

export function isValidSignInPhone(text: string): boolean {
  const phone = normalizeSignInPhone(text);
  // No country's code begins with 0: what does is a number as it is dialled at home.
  return !/^\+?0/.test(phone) && digitsOf(phone).length >= 7 && /^\+?[\d()\s-]{7,20}$/.test(phone);
}
