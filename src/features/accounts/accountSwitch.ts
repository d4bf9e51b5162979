import {
  clearJurisdictionChoice,
  readJurisdictionChoice,
  writeJurisdictionChoice,
} from "@/shared/config/jurisdictionStorage";
import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { isBrowserOffline } from "@/shared/lib/platform/useIsOnline";
import { cancelQueryPersistence } from "@/shared/lib/query/persister";
import { withCrossTabLock } from "@/shared/lib/session/crossTabLock";
import { getSessionHooks } from "@/shared/lib/session/hooks";
import { readJwtUserId } from "@/shared/lib/session/jwt";
import { REFRESH_LOCK, resetRefreshState } from "@/shared/lib/session/refresh";
import { clearTokens, readRefreshToken, saveRefreshToken } from "@/shared/lib/session/refreshTokenStore";
import { broadcastSignIn } from "@/shared/lib/session/tokenSync";
import {
  clearAccessToken,
  readAccessToken,
  readAccessTokenExpiresAt,
  writeAccessToken,
} from "@/shared/lib/storage/accessToken";
import { dropPendingDebouncedWrites } from "@/shared/lib/storage/debouncedJsonStorage";
import { type AccountSession, readAccountSession, saveAccountSession } from "./accountSessions";
import {
  readSavedAccounts,
  removeSavedAccount,
  setActiveAccount,
  setPendingReturn,
  upsertSavedAccount,
} from "./savedAccounts";
import { nextFrame, setSessionTransition } from "./sessionTransition";
import { runSignOutStepsInTime } from "./signOutSteps";
import { putDraftsBack, readDraftsToWait } from "./waitingDrafts";

/** Until the page is replaced, or the switch has failed. */
let isSwitching = false;

function currentAccountId(): string | null {
  const access = readAccessToken();
  return readSavedAccounts().activeId ?? (access && readJwtUserId(access));
}

/** False when there was nothing to switch to; else the page is being replaced. */
export async function switchAccount(
  targetId: string,
  { stashCurrent = true }: { stashCurrent?: boolean } = {},
): Promise<boolean> {
  if (isSwitching) return false;
  if (stashCurrent && currentAccountId() === targetId) return false;
  const found = await readAccountSession(targetId);
  if (!found) {
    await removeSavedAccount(targetId);
    return false;
  }
  return replaceSession("переключение не удалось", async () => {
    if (stashCurrent) await runSignOutStepsInTime();
    await withCrossTabLock(REFRESH_LOCK, async () => {
      // Another tab may have been first, and the tokens in use are newer than those put aside.
      if (readSavedAccounts().activeId === targetId) return forgetPendingWrites();
      if (stashCurrent) await stashCurrentAccount();
      await wipeForAccountChange();
      // Another tab may have been in that account meanwhile and renewed its tokens.
      await installSession((await readAccountSession(targetId)) ?? found);
      const target = readSavedAccounts().accounts.find(({ id }) => id === targetId);
      if (target?.jurisdiction) writeJurisdictionChoice(target.jurisdiction);
      setActiveAccount(targetId);
      setPendingReturn(null);
    });
    return "/";
  });
}

/** Opens the sign-in page; the current account stays signed in and is offered there for a return. */
export async function addAccount(): Promise<void> {
  await replaceSession("добавление не удалось", async () => {
    await runSignOutStepsInTime();
    await withCrossTabLock(REFRESH_LOCK, async () => {
      await stashCurrentAccount();
      setPendingReturn(currentAccountId() ?? readSavedAccounts().pendingReturn);
      await wipeForAccountChange();
      await installSession(null);
      setActiveAccount(null);
      // The new account may be of any region.
      clearJurisdictionChoice();
    });
    return "/login";
  });
}

async function replaceSession(complaint: string, change: () => Promise<string>): Promise<boolean> {
  if (isSwitching) return false;
  // The next page wouldn't load, and all that is kept of this account for such a time would be gone.
  if (isBrowserOffline()) throw new ToldError(translate("Нет сети — повторите, когда она появится"));
  isSwitching = true;
  setSessionTransition(true);
  try {
    await nextFrame();
    const path = await change();
    broadcastSignIn();
    location.replace(path);
    return true;
  } catch (error) {
    isSwitching = false;
    setSessionTransition(false);
    console.error(`accountSwitch: ${complaint}`, error);
    throw error;
  }
}

/** Only under the lock: until then another tab can change whose tokens these are. */
async function stashCurrentAccount(): Promise<void> {
  const refresh = await readRefreshToken();
  const id = currentAccountId();
  if (!refresh || !id) return;
  await saveAccountSession(id, {
    refresh,
    access: readAccessToken(),
    accessExpiresAt: readAccessTokenExpiresAt(),
    drafts: readDraftsToWait(),
  });
  upsertSavedAccount({ id, jurisdiction: readJurisdictionChoice() });
}

async function wipeForAccountChange(): Promise<void> {
  try {
    await getSessionHooks().wipeForJurisdictionSwitch();
  } catch (error) {
    console.error("accountSwitch: wipe упал", error);
  }
  forgetPendingWrites();
}

function forgetPendingWrites(): void {
  cancelQueryPersistence();
  dropPendingDebouncedWrites();
}

async function installSession(session: AccountSession | null): Promise<void> {
  // First of all: it also forgets when the refresh token was saved.
  resetRefreshState();
  await clearTokens();
  if (session) await saveRefreshToken(session.refresh);
  if (session?.access) writeAccessToken(session.access, session.accessExpiresAt);
  else clearAccessToken();
  if (session) putDraftsBack(session.drafts);
}

export function pendingReturnAccountId(): string | null {
  const { accounts, pendingReturn } = readSavedAccounts();
  return (accounts.find(({ id }) => id === pendingReturn) ?? accounts[0])?.id ?? null;
}

export async function returnToPendingAccount(): Promise<boolean> {
  const id = pendingReturnAccountId();
  return id !== null && switchAccount(id, { stashCurrent: false });
}

/** After signing out of the current account. */
export async function switchToNextAccount(): Promise<boolean> {
  const current = currentAccountId();
  const next = readSavedAccounts().accounts.find(({ id }) => id !== current);
  if (!next) return false;
  if (current) await removeSavedAccount(current);
  return switchAccount(next.id, { stashCurrent: false });
}

/** After a sign-in. */
export function registerSignedInAccount(accessToken: string): void {
  const id = readJwtUserId(accessToken);
  if (!id) return;
  upsertSavedAccount({ id });
  setActiveAccount(id);
  setPendingReturn(null);
}
