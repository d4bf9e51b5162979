import { useCallback } from "react";
import { useNavigate } from "react-router";
import { getAuthApiBase } from "@/shared/config/apiBase";
import { clearJurisdictionChoice } from "@/shared/config/jurisdictionStorage";
import { withTimeout } from "@/shared/lib/async/abort";
import { sharedPromise } from "@/shared/lib/async/sharedPromise";
import { authDebugLog, errorName } from "@/shared/lib/diagnostics/authJournal";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { buildAuthHeaders } from "@/shared/lib/http/authHeaders";
import { handleAuthExpired } from "@/shared/lib/session/authExpired";
import { isAuthExpiredError } from "@/shared/lib/session/errors";
import { getSessionHooks } from "@/shared/lib/session/hooks";
import { resetRefreshState } from "@/shared/lib/session/refresh";
import { clearTokens } from "@/shared/lib/session/refreshTokenStore";
import { requestWithAuthSession } from "@/shared/lib/session/requestWithAuthSession";
import { broadcastSignOut } from "@/shared/lib/session/tokenSync";
import { clearAccessToken, readAccessToken } from "@/shared/lib/storage/accessToken";
import { switchToNextAccount } from "./accountSwitch";
import { forgetActiveSavedAccount } from "./savedAccounts";
import { setSessionEnding } from "./sessionTransition";
import { runSignOutStepsInTime } from "./signOutSteps";

const ANSWER_LIMIT_MS = 5000;
const EMPTYING_LIMIT_MS = 3000;

/** Signs out here whatever the service says, and goes on to another saved account or to the sign-in page. */
export function useLogout(): () => Promise<void> {
  const navigate = useNavigate();
  return useCallback(
    () =>
      sharedPromise("sign-out", async () => {
        if ((await signOut()) === "signed-out") navigate("/login", { replace: true });
      }),
    [navigate],
  );
}

/** "leaving": the page is being replaced already. */
export async function signOut(): Promise<"signed-out" | "leaving"> {
  setSessionEnding(true);
  await runSignOutStepsInTime();
  if (!(await endServiceSession())) return "leaving";
  if (await switchToNextAccount().catch(() => false)) return "leaving";
  await clearLocalSession();
  return "signed-out";
}

/** False when the session was over before and its clean-up has run: the tokens stored now may be another account's. */
async function endServiceSession(): Promise<boolean> {
  const stop = new AbortController();
  try {
    // On a line that carries nothing whoever has left the computer by then would stay signed in.
    const ending = requestAccountEnd("/auth/logout", stop.signal);
    await withTimeout(ending, ANSWER_LIMIT_MS, () => new Error("logout timeout"));
  } catch (error) {
    if (!isAuthExpiredError(error)) {
      console.error("Ошибка при выходе", error);
      return true;
    }
    authDebugLog("HANDLE_AUTH_EXPIRED_TRIGGER", { source: "features_auth_api", errorName: errorName(error) });
    const access = readAccessToken();
    await handleAuthExpired("auth-api");
    // Right after a sign-in the clean-up is skipped, and everything is still there.
    return access !== null && readAccessToken() === access;
  } finally {
    // Tried again later, it would end the session of whoever has signed in by then.
    stop.abort();
  }
  return true;
}

/** For good, on the service. What is stored here stays until `clearLocalSession`. */
export const deleteAccount = () => requestAccountEnd("/user");

/** The signal ends further attempts; what is on its way goes on. */
async function requestAccountEnd(path: string, signal?: AbortSignal): Promise<void> {
  const send = (token?: string) =>
    apiRequest(getAuthApiBase() + path, {
      method: "DELETE",
      headers: buildAuthHeaders({ token }),
      keepalive: true,
    });
  await requestWithAuthSession(send, { signal });
}

export async function clearLocalSession(): Promise<void> {
  await forgetActiveSavedAccount();
  broadcastSignOut();
  const emptied = getSessionHooks().resetAppState();
  await clearTokens().catch((error) => console.error("Не удалось очистить токены", error));
  resetRefreshState();
  clearAccessToken();
  clearJurisdictionChoice();
  // Whoever then closes the page at once would leave his words in the databases.
  await withTimeout(emptied, EMPTYING_LIMIT_MS, () => new Error("wipe timeout")).catch(() => {});
}
