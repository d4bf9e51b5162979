import { asNumber, asRecord, asText, parseList, toIdString } from "@/shared/lib/wire/fields";

/** The only workspace where there are no others. */
export const DEFAULT_TEAM_ID = "default";

export interface TeamListEntry {
  id: string;
  name: string;
  avatar_url?: string | null;
  /** Where the workspace has a server of its own. */
  server?: string | null;
}

export function parseTeamListEntry(data: unknown): TeamListEntry | null {
  const wire = asRecord(data);
  const id = toIdString(wire?.id);
  if (!wire || !id) return null;
  return {
    id,
    name: asText(wire.name) ?? "",
    avatar_url: asText(wire.avatar_url),
    server: asText(wire.server),
  };
}

export const hasDefaultTeam = (teams: readonly TeamListEntry[]) =>
  teams.some(({ id }) => id === DEFAULT_TEAM_ID);

/** A workspace as the sign-in service knows it. */
export interface Team {
  id: string;
  name: string;
  description: string;
  avatar_url: string | null;
  members: TeamRecordMember[];
}

interface TeamRecordMember {
  /** The person's own id, not the number that the workspace gives its members. */
  id: string;
  name: string;
  role: string;
  avatar_url: string | null;
}

export function parseTeam(data: unknown): Team | null {
  const wire = asRecord(data);
  const id = toIdString(wire?.id);
  if (!wire || !id) return null;
  return {
    id,
    name: asText(wire.name) ?? "",
    description: asText(wire.description) ?? "",
    avatar_url: asText(wire.avatar_url),
    members: parseList(wire.members, parseMember),
  };
}

function parseMember(data: unknown): TeamRecordMember | null {
  const wire = asRecord(data);
  const id = toIdString(wire?.user_id);
  if (!wire || !id) return null;
  return {
    id,
    name: asText(wire.name) ?? "",
    role: asText(wire.role) ?? "",
    avatar_url: asText(wire.avatar_url),
  };
}

/** A link that lets people into the workspace. */
export interface TeamInviteKey {
  key: string;
  inviteUrl: string;
  expiresAt: number | null;
}

export function parseTeamInviteKey(data: unknown): TeamInviteKey | null {
  const wire = asRecord(data);
  const key = asText(wire?.key);
  const inviteUrl = asText(wire?.invite_url) ?? asText(wire?.link) ?? asText(wire?.url);
  return key && inviteUrl ? { key, inviteUrl, expiresAt: asNumber(wire?.expires_at) } : null;
}
