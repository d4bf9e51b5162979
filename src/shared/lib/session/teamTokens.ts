import { getApiTarget, getAuthApiBase, needsOwnToken } from "@/shared/config/apiBase";
import { createAbortError, raceWithSignal } from "../async/abort";
import { dropSharedPromise, sharedPromise } from "../async/sharedPromise";
import { ApiError } from "../http/ApiError";
import { apiRequest } from "../http/apiRequest";
import { buildAuthHeaders } from "../http/authHeaders";
import { readAccessToken } from "../storage/accessToken";
import { asRecord } from "../wire/fields";
import { withCrossTabLock } from "./crossTabLock";
import {
  AuthExpiredError,
  isDeadTeamTokenError,
  isTransientError,
  isUnauthorized,
  NoTeamTokenError,
  TeamTokenAwaitedError,
} from "./errors";
import { isAccessTokenExpiring } from "./jwt";
import { refreshAccessToken } from "./refresh";
import { readCachedTeamToken, removeAllTeamTokens, removeTeamToken, storeTeamTokens } from "./teamTokenStore";
import { notifyTeamTokensRefreshed } from "./tokenBus";
import { broadcastTokensRefreshed } from "./tokenSync";

/** One request gives the tokens of all workspaces of the user. A fixed API has none: its failures are a plain 404. */
const LOAD = "team-tokens";
const FRESH_LOAD = "team-tokens-fresh";
const LOAD_LIMIT_MS = 15_000;

/** Grows when all tokens are forgotten: a load that began before that belongs to the earlier session. */
let session = 0;

export async function fetchTeamToken(
  teamId: string,
  { signal }: { signal?: AbortSignal } = {},
): Promise<string> {
  if (!teamId) throw new Error("teamId не указан");
  const cached = getApiTarget().kind === "fixed" ? undefined : readCachedTeamToken(teamId);
  if (cached) return cached;
  const load = sharedPromise(LOAD, () => loadTeamTokens());
  return tokenFrom(raceWithSignal(load, signal), teamId, "Не найден токен для команды");
}

/** For whoever will ask for a token in a moment, a fresh one or not. */
export function loadTeamTokensAhead(): void {
  const load = () => sharedPromise(FRESH_LOAD, () => loadTeamTokens());
  sharedPromise(LOAD, load).catch(() => {});
}

/** Always loads. When that brings none, the one that is known serves on. */
export async function fetchTeamTokenFresh(
  teamId: string,
  { signal, forceAccessRefresh = false }: { signal?: AbortSignal; forceAccessRefresh?: boolean } = {},
): Promise<string> {
  const load = sharedPromise(FRESH_LOAD, () => loadTeamTokens(forceAccessRefresh));
  return tokenFrom(raceWithSignal(load, signal), teamId, "Не найден токен для команды после обновления");
}

/** The access token stands in, unless it would lead to another workspace. */
export async function fetchTeamTokenWithFallback(
  teamId: string,
  options: { signal?: AbortSignal } = {},
): Promise<string> {
  try {
    return await fetchTeamToken(teamId, options);
  } catch (error) {
    const mayStandIn = !needsOwnToken(teamId) && (isDeadTeamTokenError(error) || isTransientError(error));
    const access = mayStandIn ? readAccessToken() : null;
    if (access) return access;
    throw error;
  }
}

/** For a socket whose token was refused. Only the service knows that it has ended when this device's clock is behind. */
export async function replaceRefusedToken(teamId: string, refused: string): Promise<string> {
  if (getApiTarget().kind !== "fixed") return fetchTeamTokenFresh(teamId);
  return (await refreshAccessToken({ rejectedAccess: refused })).access;
}

/** Forgets one workspace's token, or all of them. */
export function invalidateTeamToken(teamId?: string): void {
  if (teamId !== undefined) {
    removeTeamToken(teamId);
    return;
  }
  session++;
  removeAllTeamTokens();
  dropSharedPromise(LOAD);
  dropSharedPromise(FRESH_LOAD);
}

async function tokenFrom(
  load: Promise<readonly string[]>,
  teamId: string,
  complaint: string,
): Promise<string> {
  try {
    const loadedIds = await load;
    const token = readCachedTeamToken(teamId);
    if (token) return token;
    const isClosed = loadedIds.length > 0 && needsOwnToken(teamId);
    throw isClosed ? new Error("Тима закрыта для этого аккаунта") : new NoTeamTokenError(complaint);
  } catch (error) {
    const isAwaited = needsOwnToken(teamId) && (isDeadTeamTokenError(error) || isTransientError(error));
    throw isAwaited ? new TeamTokenAwaitedError(complaint, { cause: error }) : error;
  }
}

/** Without a caller's signal: everybody who waits shares this load, and one who leaves must not end it. */
async function loadTeamTokens(forceAccessRefresh = false): Promise<readonly string[]> {
  const url = `${getAuthApiBase()}/teams/tokens`;
  if (getApiTarget().kind === "fixed") {
    throw new ApiError({
      status: 404,
      url,
      message: "team-token система отсутствует на бэке «без тим» (fixed)",
    });
  }
  const startedIn = session;
  const list = await withCrossTabLock("teamTokensRefresh", () => requestTeamTokens(url, forceAccessRefresh));
  if (startedIn !== session) throw createAbortError();
  const teamIds = storeTeamTokens(list);
  notifyTeamTokensRefreshed(teamIds);
  if (teamIds.length > 0) broadcastTokensRefreshed(teamIds);
  return teamIds;
}

async function requestTeamTokens(url: string, forceAccessRefresh: boolean): Promise<unknown> {
  const request = async (access: string) => {
    const answer = await apiRequest<unknown>(url, {
      headers: buildAuthHeaders({ token: access }),
      timeoutMs: LOAD_LIMIT_MS,
    });
    return asRecord(asRecord(answer)?.data)?.tokens;
  };
  const stored = readAccessToken();
  if (forceAccessRefresh || !stored || isAccessTokenExpiring(stored, 30_000)) {
    return request((await refreshAccessToken()).access);
  }
  try {
    return await request(stored);
  } catch (error) {
    if (!isUnauthorized(error)) throw error;
  }
  const { access } = await refreshAccessToken({ rejectedAccess: stored });
  try {
    return await request(access);
  } catch (error) {
    throw isUnauthorized(error) ? new AuthExpiredError("Сервер отклонил обновлённый токен команд") : error;
  }
}
