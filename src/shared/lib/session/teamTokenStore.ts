import { readLocalJson, removeLocal, writeLocalJson } from "../storage/localStore";
import { toEpochMs } from "../time";
import { asFilledText, asNumber, asRecord, parseList, toIdString } from "../wire/fields";
import { believableExpiry, readJwtExpiryMs } from "./jwt";

interface TeamTokenRecord {
  token: string;
  /** Absent when nobody knows it. */
  expiresAtMs?: number;
  updatedAtMs: number;
}

export const TEAM_TOKEN_STORAGE_PREFIX = "teamToken:";
/** A token with less time left counts as gone. */
export const TEAM_TOKEN_EXPIRY_MARGIN_MS = 30_000;

/** Other tabs write to the storage as well, so it comes first; memory serves where it is full or forbidden. */
const memory = new Map<string, TeamTokenRecord>();

/** Only what is cached; nothing is loaded. */
export function readCachedTeamToken(teamId: string): string | undefined {
  const stored = parseStoredToken(readLocalJson(TEAM_TOKEN_STORAGE_PREFIX + teamId));
  if (stored && isUsable(stored)) {
    memory.set(teamId, stored);
    return stored.token;
  }
  if (stored) removeLocal(TEAM_TOKEN_STORAGE_PREFIX + teamId);

  const remembered = memory.get(teamId);
  if (remembered && isUsable(remembered)) return remembered.token;
  memory.delete(teamId);
  return undefined;
}

/** Takes the service's list and gives the ids of the workspaces that have a token now. */
export function storeTeamTokens(list: unknown): string[] {
  const updatedAtMs = Date.now();
  return parseList(list, (item) => {
    const wire = asRecord(item);
    const teamId = toIdString(wire?.team_id);
    const token = asFilledText(wire?.token);
    if (!teamId || !token) return null;
    const ends = [toEpochMs(wire?.expires_at), readJwtExpiryMs(token)].filter((end) => end !== null);
    const expiresAtMs = ends.length > 0 ? believableExpiry(Math.min(...ends)) : undefined;
    const record: TeamTokenRecord = { token, expiresAtMs, updatedAtMs };
    memory.set(teamId, record);
    if (!writeLocalJson(TEAM_TOKEN_STORAGE_PREFIX + teamId, record)) {
      console.warn("[teamTokens] localStorage write failed", { teamId });
    }
    return teamId;
  });
}

export function removeTeamToken(teamId: string): void {
  memory.delete(teamId);
  removeLocal(TEAM_TOKEN_STORAGE_PREFIX + teamId);
}

export function removeAllTeamTokens(): void {
  memory.clear();
  try {
    for (const key of Object.keys(localStorage)) {
      if (key.startsWith(TEAM_TOKEN_STORAGE_PREFIX)) localStorage.removeItem(key);
    }
  } catch (error) {
    console.warn("[teamTokens] localStorage bulk remove failed", error);
  }
}

function parseStoredToken(value: unknown): TeamTokenRecord | null {
  const record = asRecord(value);
  const token = asFilledText(record?.token);
  if (!token) return null;
  const expiresAtMs = asNumber(record?.expiresAtMs);
  return {
    token,
    expiresAtMs: expiresAtMs !== null && expiresAtMs > 0 ? expiresAtMs : undefined,
    updatedAtMs: asNumber(record?.updatedAtMs) ?? Date.now(),
  };
}

function isUsable({ expiresAtMs }: TeamTokenRecord): boolean {
  return expiresAtMs === undefined || expiresAtMs > Date.now() + TEAM_TOKEN_EXPIRY_MARGIN_MS;
}
