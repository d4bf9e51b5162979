export interface TeamTokenProvider {
  fetchTeamToken(teamId: string, options: { signal?: AbortSignal }): Promise<string>;
  fetchTeamTokenFresh(
    teamId: string,
    options: { signal?: AbortSignal; forceAccessRefresh?: boolean },
  ): Promise<string>;
  invalidateTeamToken(teamId?: string): void;
  onTokenRefreshed?(teamId: string, token: string): void;
}

/** Needed before the first `withTeamToken`, in tests too. */
export function configureWithTeamToken(_provider: TeamTokenProvider): void {
  throw new Error("configureWithTeamToken is not there yet");
}

/** Runs one call to a workspace with a bearer token that it accepts. */
export async function withTeamToken<T>(
  _teamId: string,
  _request: (token: string, signal?: AbortSignal) => Promise<T>,
  _options: { signal?: AbortSignal } = {},
): Promise<T> {
  throw new Error("withTeamToken is not there yet");
}

/** For a sign-out or an account change. */
export function resetTeamTokenWarmup(): void {
  throw new Error("resetTeamTokenWarmup is not there yet");
}
