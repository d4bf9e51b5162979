import { requestAccount, requestWithoutTeam } from "@/entities/users/request";
import { getApiTarget } from "@/shared/config/apiBase";
import { asFilledText, asRecord, parseList } from "@/shared/lib/wire/fields";

type Request = Parameters<typeof requestAccount>[1];

/** Where there are several workspaces the sign-in service knows the browsers of its people. */
const requestPushTokens = (
  request?: Request,
  registryPath = "/notifications/push_token/",
): Promise<unknown> =>
  getApiTarget().kind === "fixed"
    ? requestWithoutTeam("/notifications/push_token", request)
    : requestAccount(registryPath, request);

/** From now on the service sends the viewer's notifications to the browser with this token too. */
export async function registerPushToken(token: string): Promise<void> {
  await requestPushTokens({ method: "POST", body: { token, platform: "WEB" } });
}

export async function deletePushToken(token: string): Promise<void> {
  await requestPushTokens({ method: "DELETE", body: { token } });
}

/** Of all the viewer's browsers. */
export async function listPushTokens(): Promise<string[]> {
  const answer = await requestPushTokens(undefined, "/notifications/push_tokens/");
  return parseList(asRecord(answer)?.tokens ?? answer, (entry) =>
    asFilledText(asRecord(entry)?.token ?? entry),
  );
}
