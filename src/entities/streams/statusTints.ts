const SLATE = [148, 163, 184];

/** A status's colour, thinned. One that isn't written as "#rgb" or "#rrggbb" is grey. */
export function statusTint(hex: string | null | undefined, alpha: number): string {
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(hex ?? "")?.[1];
  const pairs = digits?.length === 3 ? [...digits].map((digit) => digit + digit) : digits?.match(/../g);
  const channels = pairs?.map((pair) => Number.parseInt(pair, 16)) ?? SLATE;
  return `rgba(${channels.join(", ")}, ${alpha})`;
}

export const statusBadgeTint = (hex: string | null | undefined) => statusTint(hex, 0.12);
