/** Arabic and Persian keyboards write digits of their own, which stand for 0 to 9 too. */
export const plainDigits = (text: string) =>
  text.replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) % 16));

/** What counts in a number that is grouped, like one of a phone. */
export const digitsOf = (text: string) => plainDigits(text).replace(/\D/g, "");
