import { requestAccount } from "@/entities/users/request";
import { getApiTarget } from "@/shared/config/apiBase";
import { recordIn } from "@/shared/lib/http/answer";
import { saveSurely } from "@/shared/lib/http/makeOnce";
import { translate } from "@/shared/lib/i18n/translate";
import { normalizeAvatarImage } from "@/shared/lib/images/normalizeAvatarImage";
import { safeMediaUrl } from "@/shared/lib/safeUrl";
import { asList, asRecord, asText, parseList, toIdString } from "@/shared/lib/wire/fields";
import type { PersonId } from "@/shared/lib/wire/ids";
import { parseTeam, parseTeamInviteKey, type Team, type TeamInviteKey } from "./records";

// Of one workspace: apart from their list, which each start loads.

export async function getTeam(teamId: string, signal?: AbortSignal): Promise<Team> {
  if (getApiTarget().kind === "fixed") {
    return { id: teamId, name: translate("Команда"), description: "", avatarUrl: null, members: [] };
  }
  return recordIn(await requestAccount(teamPath(teamId), { signal }), parseTeam, teamPath(teamId));
}

export async function updateTeam({
  id,
  name,
  description,
  avatar,
}: {
  id: string;
  name?: string;
  description?: string;
  avatar?: File;
}): Promise<Omit<Team, "members">> {
  const body = new FormData();
  if (name !== undefined) body.set("name", name);
  if (description !== undefined) body.set("description", description);
  if (avatar) body.set("avatar", await normalizeAvatarImage(avatar));
  const save = () => requestAccount(teamPath(id), { method: "PATCH", body });
  const changed = asRecord(await saveSurely(save));
  return {
    id,
    name: asText(changed?.name) ?? name ?? "",
    description: asText(changed?.description) ?? description ?? "",
    avatarUrl: safeMediaUrl(changed?.avatar_url),
  };
}

export async function deleteTeam(teamId: string, { signal }: { signal?: AbortSignal } = {}): Promise<void> {
  if (!teamId) throw new Error("teamId не указан для удаления тимы");
  await requestAccount(teamPath(teamId), { method: "DELETE", signal });
}

export async function revokeTeamMember(
  teamId: string,
  userId: PersonId,
  signal?: AbortSignal,
): Promise<void> {
  if (!teamId) throw new Error("teamId не указан для удаления участника");
  if (!userId) throw new Error("memberId не указан для удаления участника");
  await requestAccount(`${teamPath(teamId)}/members/revoke`, {
    method: "DELETE",
    body: { user_id: userId },
    signal,
  });
}

export async function listTeamInviteKeys(teamId: string): Promise<TeamInviteKey[]> {
  return readInviteKeys(await requestAccount(`${teamPath(teamId)}/keys`));
}

export async function generateTeamInviteKeys(teamId: string): Promise<TeamInviteKey[]> {
  const data = await requestAccount(`${teamPath(teamId)}/keys/generate`, { method: "POST", body: {} });
  const keys = readInviteKeys(data);
  // The service may answer with the new key alone.
  return keys.length > 0 ? keys : parseList([data], parseTeamInviteKey);
}

function readInviteKeys(data: unknown): TeamInviteKey[] {
  return parseList(asRecord(data)?.keys ?? asList(data), parseTeamInviteKey);
}

export async function revokeTeamInviteKey(teamId: string, key: string): Promise<void> {
  if (!key) throw new Error("Пустой ключ приглашения");
  await requestAccount(`${teamPath(teamId)}/keys/${encodeURIComponent(key)}/revoke`, { method: "DELETE" });
}

/** The workspace that the key led to, when the service names it. */
export async function acceptTeamInviteKey(key: string, signal?: AbortSignal): Promise<string | null> {
  if (!key) throw new Error("Пустой ключ приглашения");
  const path = `/teams/keys/${encodeURIComponent(key)}/accept`;
  const data = asRecord(await requestAccount(path, { method: "POST", body: {}, signal }));
  return toIdString(data?.team_id ?? data?.teamId ?? asRecord(data?.team)?.id);
}

const teamPath = (teamId: string) => `/teams/${encodeURIComponent(teamId)}`;
