/**
 * The service writes one id as a number here and as text there, in any letter case.
 * Whatever enters takes this one form; from there on ids are compared with `===`.
 */
export function normalizeWireId(value: unknown): string | null {
  if (typeof value === "number") return Number.isFinite(value) ? String(value) : null;
  if (typeof value !== "string") return null;
  return value.trim().toLowerCase() || null;
}

export function isUuid(text: string): boolean {
  return /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(text);
}
