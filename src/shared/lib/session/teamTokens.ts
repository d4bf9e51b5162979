export const TEAM_TOKEN_EXPIRY_MARGIN_MS = 30_000;

export async function fetchTeamToken(
  _teamId: string,
  _options: { signal?: AbortSignal } = {},
): Promise<string> {
  throw new Error("fetchTeamToken is not there yet");
}

/** Always loads. */
export async function fetchTeamTokenFresh(
  _teamId: string,
  _options: { signal?: AbortSignal; forceAccessRefresh?: boolean } = {},
): Promise<string> {
  throw new Error("fetchTeamTokenFresh is not there yet");
}

/** The access token stands in where the workspace has no token of its own or it cannot be had now. */
export async function fetchTeamTokenWithFallback(
  _teamId: string,
  _options: { signal?: AbortSignal } = {},
): Promise<string> {
  throw new Error("fetchTeamTokenWithFallback is not there yet");
}

/** Forgets one workspace's token, or all of them. */
export function invalidateTeamToken(_teamId?: string): void {
  throw new Error("invalidateTeamToken is not there yet");
}

/** Only what is cached; nothing is loaded. */
export function readCachedTeamToken(_teamId: string): string | undefined {
  throw new Error("readCachedTeamToken is not there yet");
}
