/** A line of a list as somebody writes it: its indent, its marker, and a number's digits and delimiter. */
export const LIST_ITEM = /^([ \t]*)([-*+] \[[ xX]\] |\* |(\d{1,3})([.)]) )/;

/** A list begins and goes on by itself with an item that may stay empty, and isn't sent then. */
export function withoutEmptyLastItem(text: string): string {
  const [last = "", previous] = text.split("\n").reverse();
  const isBegunByItself = previous === undefined ? last.startsWith("- [") : LIST_ITEM.test(previous);
  const isEmpty = isBegunByItself && !`${last} `.replace(LIST_ITEM, "").trim();
  return isEmpty ? text.slice(0, -last.length - 1) : text;
}
