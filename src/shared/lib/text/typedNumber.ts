import { decimalSeparator } from "../i18n/decimalSeparator";
import { plainDigits } from "./plainDigits";

/** As people write numbers: spaces go, and a comma is a point. Null for what is no number. */
export function readNumber(text: string): number | null {
  const plain = plainDigits(text).replace(/\s/g, "").replace(/[,٫]/g, ".").replace("\u2212", "-");
  const number = /^[-+]?[\d.]+(e[-+]?\d+)?$/i.test(plain) ? Number(plain) : Number.NaN;
  return Number.isFinite(number) ? number : null;
}

/** A number as the service has it, for a field that is read by `readNumber`: "1,5" where people write so. */
export const writeNumber = (number: number | string) => String(number).replace(".", decimalSeparator());

/** What stands before the point: 1500 for "1 500,5" and for "1,500.50". Null for nothing. */
export function readWholeNumber(text: string, maxDigits: number): number | null {
  const plain = plainDigits(text).replaceAll("٫", ".");
  const last = Math.max(plain.lastIndexOf(","), plain.lastIndexOf("."));
  const whole = last < 0 || isGroupSign(plain, last) ? plain : plain.slice(0, last);
  const digits = whole.replace(/\D/g, "").slice(0, maxDigits);
  return digits ? Number(digits) : null;
}

/** "1,500,000" has no point, and "1,500" has none where a comma stands between thousands. */
function isGroupSign(text: string, index: number): boolean {
  const sign = text.charAt(index);
  if (text.indexOf(sign) < index) return true;
  return sign === "," && decimalSeparator() === "." && /^\d{3}(\D|$)/.test(text.slice(index + 1));
}
