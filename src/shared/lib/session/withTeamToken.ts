import { needsOwnToken } from "@/shared/config/apiBase";
import { isAbortError, raceWithSignal, sleepWithSignal } from "../async/abort";
import { peekSharedPromise, sharedPromise } from "../async/sharedPromise";
import { authDebugLog, errorName } from "../diagnostics/authJournal";
import { ApiError } from "../http/ApiError";
import { readAccessToken } from "../storage/accessToken";
import { AccessDeniedError, isDeadTeamTokenError, isRetryableError, isTransientError } from "./errors";
import { throwIfOthersSession } from "./identity";
import { isAccessTokenExpiring } from "./jwt";
import { requestWithAuthSession } from "./requestWithAuthSession";
import { subscribeTeamTokensRefreshed } from "./tokenBus";

export interface TeamTokenProvider {
  fetchTeamToken(teamId: string, options: { signal?: AbortSignal }): Promise<string>;
  fetchTeamTokenFresh(
    teamId: string,
    options: { signal?: AbortSignal; forceAccessRefresh?: boolean },
  ): Promise<string>;
  invalidateTeamToken(teamId?: string): void;
  onTokenRefreshed?(teamId: string, token: string): void;
}

type TeamRequest<T> = (token: string, signal?: AbortSignal) => Promise<T>;

const ACCESS_MARGIN_MS = 5000;
const MAX_RECOVERIES = 2;
const SECOND_RECOVERY_DELAY_MS = 400;

let provider: TeamTokenProvider | null = null;
/** Workspaces that are called with the access token, until the next tokens arrive: they had no good one of their own. */
const onAccessToken = new Set<string>();
/** Workspaces whose token this page has loaded itself, not just found in the storage. */
const warmedUp = new Set<string>();

/** Needed before the first `withTeamToken`, in tests too. */
export function configureWithTeamToken(next: TeamTokenProvider): void {
  if (!provider) {
    subscribeTeamTokensRefreshed((teamIds) => {
      if (teamIds.length === 0) return;
      for (const teamId of teamIds) warmedUp.add(teamId);
      if (onAccessToken.size > 0) authDebugLog("TEAM_TOKEN_MODE_RESET_PRIMARY");
      onAccessToken.clear();
    });
  }
  provider = next;
}

/** For a sign-out or an account change. */
export function resetTeamTokenWarmup(): void {
  warmedUp.clear();
}

/**
 * Runs one call to a workspace with a bearer token that it accepts: the workspace's own token, renewed up to twice
 * when it is refused, else the user's access token, unless that would lead to another workspace.
 */
export async function withTeamToken<T>(
  teamId: string,
  request: TeamRequest<T>,
  { signal }: { signal?: AbortSignal } = {},
): Promise<T> {
  const tokens = provider;
  if (!tokens) {
    throw new Error("withTeamToken not configured. Call configureWithTeamToken() before use.");
  }
  if (!teamId) throw new Error("teamId не указан");
  if (onAccessToken.has(teamId)) return requestWithAccess(request, signal);

  /** `refusal` is what the caller hears when the access token is refused too. */
  const standIn = async (error: unknown, refusal = error): Promise<T> => {
    const isDead = isDeadTeamTokenError(error);
    if (needsOwnToken(teamId) || !(isDead || isTransientError(error))) throw error;
    authDebugLog(isDead ? "TEAM_TOKEN_DEAD_HANDLE_FALLBACK" : "TEAM_TOKEN_TRANSIENT_FALLBACK", {
      teamId,
      errorName: errorName(error),
    });
    return isDead ? moveToAccess(refusal) : requestWithAccess(request, signal, error);
  };
  const moveToAccess = async (refusal: unknown): Promise<T> => {
    const result = await requestWithAccess(request, signal, refusal);
    if (!onAccessToken.has(teamId)) authDebugLog("TEAM_TOKEN_FALLBACK_STICKY_ACCESS", { teamId });
    onAccessToken.add(teamId);
    return result;
  };

  let token: string;
  try {
    token = await obtainToken(tokens, teamId, signal);
  } catch (error) {
    return standIn(error);
  }

  for (let recoveries = 0; ; ) {
    let refusal: unknown;
    try {
      throwIfOthersSession();
      return await request(token, signal);
    } catch (error) {
      if (signal?.aborted || !(error instanceof ApiError) || error.status !== 401)
        throw withAccessDenied(error);
      refusal = error;
    }
    authDebugLog("TEAM_TOKEN_401", { teamId, errorName: errorName(refusal), recoveryAttempts: recoveries });

    try {
      const current = await tokens.fetchTeamToken(teamId, { signal });
      if (current !== token) {
        // Another call or another tab has renewed it already.
        token = current;
        continue;
      }
    } catch (error) {
      if (isAbortError(error)) throw error;
      if (isDeadTeamTokenError(error) || isTransientError(error)) return standIn(error, refusal);
    }
    if (recoveries === 0) tokens.invalidateTeamToken(teamId);
    if (recoveries === MAX_RECOVERIES) {
      if (needsOwnToken(teamId)) throw refusal;
      return moveToAccess(refusal);
    }

    recoveries++;
    const forceAccessRefresh = recoveries > 1;
    if (forceAccessRefresh) await sleepWithSignal(SECOND_RECOVERY_DELAY_MS, signal);
    authDebugLog("TEAM_TOKEN_RECOVERY_ATTEMPT", { teamId, recoveryAttempts: recoveries, forceAccessRefresh });
    try {
      token = await recoverToken(tokens, teamId, forceAccessRefresh, signal);
    } catch (error) {
      return standIn(error, refusal);
    }
  }
}

async function obtainToken(tokens: TeamTokenProvider, teamId: string, signal?: AbortSignal): Promise<string> {
  for (const isForced of [true, false]) {
    if (peekSharedPromise(recoveryKey(teamId, isForced)))
      return recoverToken(tokens, teamId, isForced, signal);
  }
  const token = await tokens.fetchTeamToken(teamId, { signal });
  const access = readAccessToken();
  const isAccessExpiring = access !== null && isAccessTokenExpiring(access, ACCESS_MARGIN_MS);
  if (isAccessExpiring) authDebugLog("TEAM_TOKEN_ACCESS_PREFLIGHT", { teamId, hasAccessToken: true });
  if (warmedUp.has(teamId) && !isAccessExpiring) return token;
  const renewed = await recoverToken(tokens, teamId, true, signal).catch((error: unknown) => {
    // The one at hand is still good, only a new one can't be had now.
    if (!isDeadTeamTokenError(error) && !isRetryableError(error)) throw error;
    return token;
  });
  warmedUp.add(teamId);
  return renewed;
}

const recoveryKey = (teamId: string, isForced: boolean) =>
  `team-recovery:${teamId}${isForced ? ":force" : ""}`;

function recoverToken(
  tokens: TeamTokenProvider,
  teamId: string,
  forceAccessRefresh: boolean,
  signal?: AbortSignal,
): Promise<string> {
  const recover = async () => {
    const token = await tokens.fetchTeamTokenFresh(teamId, { forceAccessRefresh });
    tokens.onTokenRefreshed?.(teamId, token);
    return token;
  };
  return raceWithSignal(sharedPromise(recoveryKey(teamId, forceAccessRefresh), recover), signal);
}

/** With a `refusal`, that is thrown when the access token is refused as well. */
async function requestWithAccess<T>(
  request: TeamRequest<T>,
  signal?: AbortSignal,
  refusal?: unknown,
): Promise<T> {
  try {
    return await requestWithAuthSession((access) => request(access ?? "", signal), { signal });
  } catch (error) {
    const isRefused = error instanceof ApiError && error.status === 401;
    throw isRefused && refusal !== undefined ? refusal : withAccessDenied(error);
  }
}

function withAccessDenied(error: unknown): unknown {
  return error instanceof ApiError && error.status === 403 ? new AccessDeniedError(error) : error;
}
