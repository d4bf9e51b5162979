import { isAbortError } from "@/shared/lib/async/abort";
import { isAuthExpiredError } from "@/shared/lib/session/errors";

interface StartFacts {
  isOnAuthPage: boolean;
  sessionCheckPending: boolean;
  isSessionEnding: boolean;
  authInitComplete: boolean;
  /** The signed-in user and his workspaces are known. */
  isLoaded: boolean;
  isLoading: boolean;
  /** Null without a workspace. */
  teamToken: { isThere: boolean; isFetching: boolean; error: Error | null } | null;
}

export type ContentState = "page" | "checking" | "connecting" | "notConnected" | "loading" | "unavailable";

/** What stands in place of the page, or the page itself. */
export function contentState(facts: StartFacts): ContentState {
  const { isOnAuthPage, sessionCheckPending, authInitComplete, isLoaded, isLoading, teamToken } = facts;
  if (isOnAuthPage) return sessionCheckPending ? "checking" : "page";
  if (facts.isSessionEnding) return "checking";
  if (teamToken && !teamToken.isThere) {
    const { isFetching, error } = teamToken;
    const hasFailed = error && !isFetching && !isAbortError(error) && !isAuthExpiredError(error);
    return hasFailed ? "notConnected" : "connecting";
  }
  if (isLoaded) return "page";
  return isLoading || !authInitComplete ? "loading" : "unavailable";
}
