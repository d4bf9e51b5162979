import {
  readLocal,
  readLocalJson,
  removeLocal,
  writeLocal,
  writeLocalJson,
} from "@/shared/lib/storage/localStore";
import { kind, number, oneOf, type Parsed, record, text } from "@/shared/lib/wire/record";
import { PUSH_TOKEN_KEY } from "./pushTokenKey";

const META_KEY = "push:fcm:meta";
const VERSION = 2;

/** What the service was last told of this browser. */
export type PushTokenMeta = Omit<Parsed<typeof parsePushTokenMeta>, "version">;
const parsePushTokenMeta = record({
  /** A newer client's record may mean something else. */
  version: kind((value) => (typeof value === "number" && value <= VERSION ? VERSION : null))("version"),
  token: text("token"),
  /** Empty when nobody knows any more whose it is. */
  ownerUserId: text("ownerUserId"),
  lastSyncedAt: number("lastSyncedAt"),
  lastSyncStatus: oneOf("success", "failed")("lastSyncStatus"),
});

export function readPushTokenMeta(): PushTokenMeta | null {
  const meta = parsePushTokenMeta(readLocalJson(META_KEY));
  if (meta) return meta;
  removeLocal(META_KEY);
  const token = readLocal(PUSH_TOKEN_KEY)?.trim();
  return token ? { token, ownerUserId: "", lastSyncedAt: 0, lastSyncStatus: "success" } : null;
}

export function writePushTokenMeta(meta: PushTokenMeta): void {
  writeLocalJson(META_KEY, { version: VERSION, ...meta });
  writeLocal(PUSH_TOKEN_KEY, meta.token);
}

export function clearPushTokenStorage(): void {
  removeLocal(META_KEY);
  removeLocal(PUSH_TOKEN_KEY);
}
