const NAME_COLORS = [
  "var(--color-tone-1)",
  "var(--color-tone-2)",
  "var(--color-tone-3)",
  "var(--color-tone-4)",
  "var(--color-tone-5)",
  "var(--color-tone-6)",
  "var(--color-tone-7)",
  "var(--color-tone-8)",
  "var(--color-tone-9)",
  "var(--color-tone-10)",
  "var(--color-tone-11)",
  "var(--color-tone-12)",
] as const;

const APP_GRADIENTS = [
  "linear-gradient(135deg, #d07a4c, #a93f38)",
  "linear-gradient(135deg, #3d9083, #17646c)",
  "linear-gradient(135deg, #727bc4, #4a4d94)",
  "linear-gradient(135deg, #b98528, #8a5a1c)",
  "linear-gradient(135deg, #5590be, #2f639b)",
  "linear-gradient(135deg, #a56ea4, #7a4a86)",
  "linear-gradient(135deg, #6f9856, #45743f)",
] as const;

function pick<Item>(items: readonly [Item, ...Item[]], key: string): Item {
  let hash = 7;
  // A prime bound, else names that differ in one letter fall on few of the colours.
  for (const letter of key) hash = (hash * 31 + (letter.codePointAt(0) ?? 0)) % 9973;
  return items[hash % items.length] ?? items[0];
}

/** The colour of a person wherever he is drawn; white text reads on it. */
export const nameColor = (name: string): string => pick(NAME_COLORS, name.trim());

export const appGradient = (appId: string): string => pick(APP_GRADIENTS, appId);

/** First letters or digits of the first two words; marks before them, as in "#dev", don't count. */
export function nameInitials(name: string): string {
  const starts = [...name.matchAll(/(?:^|\s)[^\s\p{L}\p{N}]*([\p{L}\p{N}])/gu)].map((match) => match[1]);
  return (starts.slice(0, 2).join("") || ([...name.trim()][0] ?? "")).toUpperCase();
}
