/** An id written in digits is a number here, any other is text in lower case. Compare with `wireIdsEqual`. */
export type PayloadId = number | string;

export function normalizePayloadId(value: unknown): PayloadId | null {
  if (typeof value === "number") return Number.isFinite(value) ? value : null;
  if (typeof value !== "string") return null;
  const text = value.trim();
  if (!text) return null;
  const number = /^\d+$/.test(text) ? Number(text) : Number.NaN;
  return Number.isSafeInteger(number) ? number : text.toLowerCase();
}
