import type { PhoneBookEntry } from "@/entities/contacts/phoneBook";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";
import { digitsOf } from "@/shared/lib/text/plainDigits";

export const phoneBookName = ({ name, user, phone }: PhoneBookEntry) => name ?? user?.name ?? phone;

/** The number, unless it stands there as the name already. */
export const phoneBookHint = (entry: PhoneBookEntry) =>
  phoneBookName(entry) === entry.phone ? undefined : entry.phone;

function isFound({ name, user, phone }: PhoneBookEntry, query: string): boolean {
  const digits = digitsOf(query);
  const number = digitsOf(phone);
  return (
    matchesSearchText(name, query) ||
    matchesSearchText(user?.name, query) ||
    // At home a Russian number begins with 8 in place of 7.
    (digits !== "" && (number.includes(digits) || number.startsWith(digits.replace(/^8/, "7"))))
  );
}

const byName = new Intl.Collator("ru", { sensitivity: "base" });

/** Those with a name first. */
function compare(a: PhoneBookEntry, b: PhoneBookEntry): number {
  const [isNamedA, isNamedB] = [a, b].map((entry) => phoneBookHint(entry) !== undefined);
  if (isNamedA !== isNamedB) return isNamedA ? -1 : 1;
  if (isNamedA) return byName.compare(phoneBookName(a), phoneBookName(b));
  return digitsOf(a.phone) < digitsOf(b.phone) ? -1 : 1;
}

/** Who of the book is found, apart by whether he has an account. */
export function searchPhoneBook(
  entries: readonly PhoneBookEntry[],
  query: string,
  isLeftOut: (entry: PhoneBookEntry) => boolean,
) {
  const found = entries.filter((entry) => isFound(entry, query.trim()) && !isLeftOut(entry)).sort(compare);
  return {
    withAccount: found.filter((entry) => entry.user !== null),
    withoutAccount: found.filter((entry) => entry.user === null),
  };
}
