import { expect, test } from "vitest";
import { findCountry, guessSignInCountry, OTHER_COUNTRY } from "./countries";
import {
  cleanNationalDigits,
  dropTypedCountryCode,
  formatNationalNumber,
  isValidSignInPhone,
  readPastedNumber,
} from "./phoneNumber";

const country = (id: string) => findCountry(id) ?? OTHER_COUNTRY;

test.each([
  ["RU", "", ""],
  ["RU", "912", "912"],
  ["RU", "9121", "912 1"],
  ["RU", "9121234567", "912 123-45-67"],
  ["RU", "91212345678900", "912 123-45-678900"],
  ["UZ", "901234567", "90 123-45-67"],
  ["OTHER", "442071838750", "442071838750"],
])("a number of %s shows %j as %j", (id, digits, shown) => {
  expect(formatNationalNumber(digits, country(id))).toBe(shown);
  expect(cleanNationalDigits(shown, country(id))).toBe(digits);
});

test.each([
  ["RU", "79121234567", "9121234567"],
  ["RU", "89121234567", "9121234567"],
  ["RU", "7912123456", "7912123456"],
  ["UZ", "998901234567", "901234567"],
  ["UZ", "00998901234567", "901234567"],
  ["OTHER", "00442071838750", "442071838750"],
  ["RU", "٩١٢۱۲۳", "912123"],
  ["OTHER", "79121234567", "79121234567"],
])("with %s chosen, typing %s leaves %s", (id, typed, digits) => {
  expect(dropTypedCountryCode(cleanNationalDigits(typed, country(id)), country(id))).toBe(digits);
});

test.each([
  // chosen, pasted: country and digits, or null for what the field takes itself
  ["UZ", "8 (912) 123-45-67", "RU", "9121234567"],
  ["RU", "+998 90 123-45-67", "UZ", "901234567"],
  ["RU", "998901234567", "UZ", "901234567"],
  ["RU", "+44 20 7183 8750", "OTHER", "442071838750"],
  ["RU", "0044 20 7183 8750", "OTHER", "442071838750"],
  ["RU", "\u2066+٩٩٨ ٩٠ ١٢٣-٤٥-٦٧\u2069", "UZ", "901234567"],
  ["RU", "91212", null, null],
  ["UZ", "998123456", null, null],
  ["RU", "номер", null, null],
])("with %s chosen, %j is a number of %s: %s", (chosen, pasted, id, digits) => {
  const read = readPastedNumber(pasted, country(chosen));
  expect(read && { id: read.country.id, digits: read.digits }).toEqual(id && { id, digits });
});

test.each([
  ["Asia/Tashkent", ["ru-RU"], "UZ"],
  ["Europe/Berlin", ["de-DE", "ru-RU"], "RU"],
  ["Europe/Berlin", ["uz-Latn-UZ"], "UZ"],
  ["W-SU", ["en"], "RU"],
  [null, ["en"], "OTHER"],
])("in %s, reading %j, one is taken to have a number of %s", (timeZone, languages, id) => {
  expect(guessSignInCountry(timeZone, languages).id).toBe(id);
});

test.each([
  ["+79121234567", true],
  ["8 (912) 123-45-67", true],
  ["\u202a00 44 20 7183 8750\u202c", true],
  ["+07911123456", false],
  ["+123456", false],
  ["+7912123456x", false],
  ["+123456789012345678901", false],
])("%j is a whole number: %s", (text, isValid) => {
  expect(isValidSignInPhone(text)).toBe(isValid);
});
