import { isUuid, normalizeWireId } from "@/shared/lib/wire/wireId";

/** As the service takes the id of something inside a stream. None for what only this browser has named so far. */
export function toWireEntityId(value: unknown): number | string | null {
  const id = normalizeWireId(value) ?? "";
  if (/^\d+$/.test(id) && Number.isSafeInteger(Number(id)) && Number(id) > 0) return Number(id);
  return isUuid(id) ? id : null;
}
