import { getGlobalUsersApiBase } from "@/shared/config/apiBase";
import { unrecognisedAnswer } from "@/shared/lib/http/answer";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { buildAuthHeaders } from "@/shared/lib/http/authHeaders";
import { ToldError } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { isAuthExpiredError } from "@/shared/lib/session/errors";
import { isAccessTokenExpiring } from "@/shared/lib/session/jwt";
import type { TeamCall } from "@/shared/lib/session/requestTeam";
import { requestWithAuthSession } from "@/shared/lib/session/requestWithAuthSession";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { isPlainRecord } from "@/shared/lib/wire/fields";

/** The service of personal chats refuses a session that is good everywhere else. */
export class GlobalUsersAuthError extends ToldError {
  override readonly name = "GlobalUsersAuthError";

  constructor(options?: ErrorOptions) {
    super(translate("Сервис личных сообщений отклонил запрос"), options);
  }
}

/** A refusal by the service of personal chats alone signs nobody out. */
export async function requestWithGlobalUsersSession<T>(
  request: (token?: string) => Promise<T>,
  { signal }: { signal?: AbortSignal } = {},
): Promise<T> {
  try {
    return await requestWithAuthSession(request, { signal });
  } catch (error) {
    const token = readAccessToken();
    const isSessionGood = token !== null && !isAccessTokenExpiring(token, 0);
    throw isAuthExpiredError(error) && isSessionGood ? new GlobalUsersAuthError({ cause: error }) : error;
  }
}

/** One call to the service of personal chats. Gives what the envelope holds. */
export async function requestPersonal(
  path: string,
  { body, signal, ...call }: TeamCall = {},
): Promise<unknown> {
  const url = getGlobalUsersApiBase() + path;
  const answer = await requestWithGlobalUsersSession(
    (token) =>
      apiRequest<unknown>(url, {
        ...call,
        headers: buildAuthHeaders({ token }),
        body: body instanceof FormData ? body : body && JSON.stringify(body),
        signal,
      }),
    { signal },
  );
  return dataOf(answer, url);
}

/** A text comes from somebody who doesn't know these paths, and must not look like an empty list. */
export function dataOf(answer: unknown, url: string): unknown {
  if (typeof answer === "string") throw unrecognisedAnswer(answer, url);
  return isPlainRecord(answer) && "data" in answer ? answer.data : answer;
}
