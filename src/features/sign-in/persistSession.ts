import { registerSignedInAccount } from "@/features/accounts/accountSwitch";
import { translate } from "@/shared/lib/i18n/translate";
import { markFreshLogin } from "@/shared/lib/session/authExpired";
import { getSessionHooks } from "@/shared/lib/session/hooks";
import { readJwtUserId } from "@/shared/lib/session/jwt";
import { saveRefreshToken } from "@/shared/lib/session/refreshTokenStore";
import { publishAccessToken } from "@/shared/lib/session/tokenBus";
import { broadcastSignIn } from "@/shared/lib/session/tokenSync";
import { writeAccessToken } from "@/shared/lib/storage/accessToken";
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
    writeAccessToken(access, access_expires_at);
    markFreshLogin();
    registerSignedInAccount(access);
    getSessionHooks().resetAppState(readJwtUserId(access));
    broadcastSignIn();
    publishAccessToken(access);
    return null;
  } catch {
    return translate("Не удалось сохранить сессию");
  }
}
