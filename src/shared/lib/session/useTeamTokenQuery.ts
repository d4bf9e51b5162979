import { type UseQueryResult, useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { withTimeout } from "../async/abort";
import { LONGEST_TIMER_MS } from "../async/longestTimer";
import { readJwtExpiryMs } from "./jwt";
import { retryOnceUnlessFatal, transientErrorRefetchInterval } from "./queryPolicies";
import { TEAM_TOKEN_EXPIRY_MARGIN_MS, TEAM_TOKEN_STORAGE_PREFIX } from "./teamTokenStore";
import { fetchTeamTokenWithFallback } from "./teamTokens";
import { subscribeAccessToken } from "./tokenBus";
import { subscribeTokenSync } from "./tokenSync";

const TEAM_TOKEN_TIMEOUT_MS = 35_000;

export const teamTokenKey = (teamId?: string) => ["team-token", teamId || "no-team"] as const;

/** The bearer token of a workspace, which may be the access token; fetched again before it expires. */
export function useTeamTokenQuery(teamId?: string): UseQueryResult<string> {
  const query = useQuery<string>({
    queryKey: teamTokenKey(teamId),
    queryFn: ({ signal }) =>
      withTimeout(fetchTeamTokenWithFallback(teamId ?? "", { signal }), TEAM_TOKEN_TIMEOUT_MS, tokenTimeout),
    enabled: Boolean(teamId),
    // A stored token can be had without a network.
    networkMode: "offlineFirst",
    staleTime: 300_000,
    gcTime: 3_600_000,
    refetchOnMount: true,
    refetchOnWindowFocus: true,
    refetchOnReconnect: true,
    // Screens and sockets wait for it.
    refetchInterval: transientErrorRefetchInterval,
    retry: retryOnceUnlessFatal,
    retryDelay: (failureCount) => Math.min(6000 * 2 ** failureCount, 30_000),
  });
  const { data: token, refetch } = query;

  useEffect(() => {
    if (!teamId) return;
    const update = () => void refetch({ cancelRefetch: false });
    const onStorage = ({ key }: StorageEvent) => {
      if (key === TEAM_TOKEN_STORAGE_PREFIX + teamId) update();
    };
    window.addEventListener("storage", onStorage);
    const unsubscribeSync = subscribeTokenSync((message) => {
      if (message.type === "TOKENS_REFRESHED" && message.teamIds.includes(teamId)) update();
    });
    // The access token may be what this query holds.
    const unsubscribeAccess = subscribeAccessToken(update);
    return () => {
      window.removeEventListener("storage", onStorage);
      unsubscribeSync();
      unsubscribeAccess();
    };
  }, [teamId, refetch]);

  useEffect(() => {
    const expiresAt = teamId && token ? readJwtExpiryMs(token) : null;
    if (expiresAt === null) return;
    const delay = Math.max(1000, expiresAt - Date.now() - TEAM_TOKEN_EXPIRY_MARGIN_MS);
    const timer = setTimeout(() => void refetch(), Math.min(delay, LONGEST_TIMER_MS));
    return () => clearTimeout(timer);
  }, [teamId, token, refetch]);

  return query;
}

/** Not the end of the session: a slow line alone must never sign anybody out. */
const tokenTimeout = () =>
  new DOMException("Не удалось получить токен команды за отведённое время", "TimeoutError");
