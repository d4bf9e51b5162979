const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/** Whether any of it is Arabic, Hebrew or another script that runs from right to left. */
export const hasRightToLeft = (text: string) => RIGHT_TO_LEFT.test(text);

/** Whether the interface does so. */
export const isPageRightToLeft = () => document.documentElement.dir === "rtl";

/** Behind the colon stands Unicode's "first strong isolate": what follows has its own direction. */
const OWN_DIRECTION = ": \u2068";

/** "Анна: Договор у юристов"; where directions differ, `splitLabel` finds the two in it again. */
export const afterLabel = (label: string, text: string) =>
  `${label}${hasRightToLeft(label + text) ? OWN_DIRECTION : ": "}${text}`;

export function splitLabel(line: string): [label: string, text: string] {
  const at = line.indexOf(OWN_DIRECTION);
  return at < 0 ? ["", line] : [`${line.slice(0, at)}:`, line.slice(at + OWN_DIRECTION.length)];
}
