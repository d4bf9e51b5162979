/** The hues that tell kinds of things apart, for signs and soft grounds. */
export const ACCENT_COLORS = {
  sky: "var(--color-tone-8)",
  emerald: "var(--color-tone-6)",
  violet: "var(--color-tone-11)",
  indigo: "var(--color-tone-10)",
  amber: "var(--color-tone-3)",
  rose: "var(--color-tone-1)",
  teal: "var(--color-tone-7)",
} as const;

export type Accent = keyof typeof ACCENT_COLORS;

const ACCENTS = Object.keys(ACCENT_COLORS) as Accent[];

/** The hue of a kind of thing that has none of its own: always the same one. */
export function accentOf(kind: string, accents: readonly Accent[] = ACCENTS): Accent {
  let hash = 5381;
  for (const letter of kind.split("")) hash = Math.imul(hash, 33) ^ letter.charCodeAt(0);
  return accents[Math.abs(hash) % accents.length] ?? "sky";
}
