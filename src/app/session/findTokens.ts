import { authDebugLog } from "@/shared/lib/diagnostics/authJournal";
import { readRefreshToken } from "@/shared/lib/session/refreshTokenStore";
import { readAccessToken } from "@/shared/lib/storage/accessToken";

/** What this browser holds of a session. `asker` begins the names of the records in the debug log. */
export async function findTokens(asker: "AUTH_INIT_AUTH_PAGE" | "AUTH_INIT_PROTECTED" | "CALL" | "INVITE") {
  const found = { hasAccess: readAccessToken() !== null, hasRefresh: false, idbUnavailable: false };
  try {
    found.hasRefresh = (await readRefreshToken()) !== null;
  } catch (error) {
    // Not the same as signed out: the service will tell.
    found.idbUnavailable = true;
    authDebugLog(`${asker}_REFRESH_READ_ERROR`, { errorName: error instanceof Error ? error.name : null });
  }
  authDebugLog(`${asker}_TOKEN_CHECK`, found);
  return found;
}
