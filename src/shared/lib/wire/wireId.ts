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

/** The number or UUID that the service gave something. None for what only this browser has named so far. */
export function toWireEntityId(value: unknown): number | string | null {
  const id = normalizeWireId(value) ?? "";
  if (/^\d+$/.test(id) && Number.isSafeInteger(Number(id)) && Number(id) > 0) return Number(id);
  return isUuid(id) ? id : null;
}

/** As the service takes an id back in bodies and pushes, where a whole number isn't a text. */
export function toWireId(id: string): number | string {
  const known = toWireEntityId(id);
  return typeof known === "number" ? known : id;
}

/** The same for the named fields of a body; each holds an id, a list of them, or nothing. */
export function withWireIds<Body extends object>(body: Body, ...fields: (keyof Body)[]): object {
  const change = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(change);
    return typeof value === "string" ? toWireId(value) : value;
  };
  return { ...body, ...Object.fromEntries(fields.map((name) => [name, change(body[name])])) };
}
