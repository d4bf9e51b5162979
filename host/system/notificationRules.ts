import type { DesktopNotificationPayload } from "../../src/shared/lib/desktop/contract.ts";
import { isAppPath } from "../../src/shared/lib/safeUrl.ts";
import { asFilledText, isObject } from "../../src/shared/lib/wire/fields.ts";

const TITLE_LENGTH = 120;
const BODY_LENGTH = 300;

/** Pages are not believed: null is nothing to show. */
export function normalizeNotification(payload: unknown): DesktopNotificationPayload | null {
  if (!isObject(payload)) return null;
  const title = shorten(payload.title, TITLE_LENGTH);
  if (!title) return null;
  const url = asFilledText(payload.url);
  const id = normalizeGroupId(payload.id);
  const groupId = normalizeGroupId(payload.groupId);
  return {
    title,
    body: shorten(payload.body, BODY_LENGTH),
    // Whoever clicks must not land on another site.
    url: isAppPath(url) ? url : null,
    ...(id && { id }),
    ...(groupId && { groupId }),
    silent: payload.silent !== false,
  };
}

function shorten(value: unknown, length: number): string {
  const text = asFilledText(value) ?? "";
  return text.length > length ? `${text.slice(0, length - 1)}…` : text;
}

export function normalizeGroupId(value: unknown): string | null {
  return typeof value === "string" && /^[\w-]{1,128}$/.test(value) ? value : null;
}
