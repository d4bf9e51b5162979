import { requestWithoutTeam } from "@/entities/users/request";
import { readListPage } from "@/shared/lib/http/readListPage";
import { requestTeamData, requestTeamPath } from "@/shared/lib/session/requestTeam";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { type InviteKey, type InviteKind, parseInviteKey } from "./records";

/** The stream or group chat that a link leads into. */
export interface InvitePlace {
  teamId: string;
  kind: InviteKind;
  resourceId: string;
}

export async function listInviteKeys(place: InvitePlace, signal?: AbortSignal): Promise<InviteKey[]> {
  const answer = await requestTeamPath(place.teamId, keysPath(place), { signal });
  return parseList(readListPage(answer, ["invite_keys"]).items, parseInviteKey);
}

/** Without `ttl`, in seconds, the service decides how long the key lives. */
export async function createInviteKey(place: InvitePlace, ttl?: number): Promise<InviteKey | null> {
  return parseInviteKey(
    await requestTeamData(place.teamId, keysPath(place), { method: "POST", body: { ttl } }),
  );
}

export async function deleteInviteKey(place: InvitePlace, key: string): Promise<void> {
  requireKey(key);
  await requestTeamPath(place.teamId, `${keysPath(place)}/${encodeURIComponent(key)}`, { method: "DELETE" });
}

/** The id of the joined stream or chat, when the service names it. Without a `teamId` it may be in any workspace. */
export async function acceptInviteKey(
  { teamId, kind, key }: { teamId: string; kind: InviteKind; key: string },
  signal?: AbortSignal,
): Promise<string | null> {
  requireKey(key);
  const path = `/${pathWord(kind)}/invite_keys/accept`;
  const call = { method: "POST", body: { key }, signal } as const;
  const data = asRecord(
    await (teamId ? requestTeamData(teamId, path, call) : requestWithoutTeam(path, call)),
  );
  return normalizeWireId(data?.stream_id) ?? normalizeWireId(data?.thread_id);
}

const pathWord = (kind: InviteKind) => (kind === "stream" ? "streams" : "chats");

const keysPath = ({ kind, resourceId }: InvitePlace) =>
  `/${pathWord(kind)}/${encodeURIComponent(resourceId)}/invite_keys`;

function requireKey(key: string): void {
  if (!key) throw new Error("Пустой ключ приглашения");
}
