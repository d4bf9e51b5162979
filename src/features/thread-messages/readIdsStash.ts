import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import type { ExpiredPush } from "@/shared/lib/realtime/WaitingPushes";
import { sessionIdentityKey } from "@/shared/lib/session/identity";
import { readLocalJson, removeLocal, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asNumber, asRecord, asText, parseList } from "@/shared/lib/wire/fields";

const PREFIX = "qlo:read-ids-stash:";
const LIFETIME_MS = 7 * 86_400_000;

const keyOf = (topic: string, account: string) => `${PREFIX}v1:${account}:${topic}`;

/** Keeps what was read but could not be told, until the topic is open again. Unless said, it is the viewer's. */
export function stashReadIds(topic: string, ids: readonly string[], account = sessionIdentityKey()): void {
  if (ids.length === 0) return;
  const key = keyOf(topic, account);
  const all = [...new Set([...readStash(key), ...ids])];
  if (!writeLocalJson(key, { ids: all, stashedAt: Date.now() })) {
    diagnosticsLog.cache("read-ids-stash.write.failed", { key });
  }
  diagnosticsLog.cache("read-ids-stash.stashed", { topic, count: ids.length, totalAfter: all.length });
}

/** Reads that found no joined topic in time are sent when the conversation is opened again. */
export function stashExpiredReads({ topic, event, payload, senderIdentityHash }: ExpiredPush): void {
  if (event !== "read_message" && event !== "message_read") return;
  stashReadIds(topic, parseList(asRecord(payload)?.ids, asText), senderIdentityHash);
}

/** Gives them once. */
export function takeReadIdsStash(topic: string): string[] {
  const key = keyOf(topic, sessionIdentityKey());
  const ids = readStash(key);
  if (ids.length > 0) removeLocal(key);
  return ids;
}

function readStash(key: string): string[] {
  const stash = asRecord(readLocalJson(key));
  const stashedAt = asNumber(stash?.stashedAt);
  if (!Array.isArray(stash?.ids) || stashedAt === null) return [];
  if (Date.now() - stashedAt > LIFETIME_MS) {
    removeLocal(key);
    return [];
  }
  return stash.ids.every((id) => typeof id === "string") ? stash.ids : [];
}
