import { registerSignedInAccount } from "@/features/accounts/accountSwitch";
import { translate } from "@/shared/lib/i18n/translate";
import { markFreshLogin } from "@/shared/lib/session/authExpired";
import { getSessionHooks } from "@/shared/lib/session/hooks";
import { readJwtUserId } from "@/shared/lib/session/jwt";
import { clearTokens, saveRefreshToken } from "@/shared/lib/session/refreshTokenStore";
import { publishAccessToken } from "@/shared/lib/session/tokenBus";
import { broadcastSignIn } from "@/shared/lib/session/tokenSync";
import { clearAccessToken, writeAccessToken } from "@/shared/lib/storage/accessToken";
import type { VerifiedSession } from "./api";

/** Signs the user in with these tokens. Gives the text to show when that failed. */
export async function persistSignInSession({
  access,
  access_expires_at,
  refresh,
}: VerifiedSession): Promise<string | null> {
  if (!refresh) return translate("Сервер не вернул refresh-токен");
  try {
    await saveRefreshToken(refresh);
    // The account and its region would find no room either, and the next page would sign out without a word.
    if (!writeAccessToken(access, access_expires_at)) throw new Error("No room in the local storage");
    markFreshLogin();
    registerSignedInAccount(access);
    getSessionHooks().resetAppState(readJwtUserId(access));
    broadcastSignIn();
    publishAccessToken(access);
    return null;
  } catch {
    clearAccessToken();
    await clearTokens().catch(() => {});
    const advice = translate("Разрешите сайту хранить данные или освободите место в браузере");
    return `${translate("Не удалось сохранить сессию")}. ${advice}`;
  }
}
