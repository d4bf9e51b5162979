import type { Accounts } from "../server/accounts.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";

export function accountRoutes(accounts: Accounts): Route[] {
  function signOut({ headers, world }: Call) {
    const token = headers.authorization?.replace(/^Bearer /i, "") ?? "";
    const claims = accounts.read(token, "access", world.clock.now());
    if (claims) accounts.endSession(String(claims.session));
    return { message: "OK" };
  }

  /** The person stays where others see what he has written; only the number is free again. */
  function deleteAccount({ userId, world }: Call) {
    const person = world.people.get(userId);
    if (!person?.phone) throw new Refusal(404, "USER_NOT_FOUND");
    person.phone = null;
    accounts.endTokens(userId, "access");
    accounts.endTokens(userId, "refresh");
    return { message: "OK" };
  }

  const ownPushTokens = ({ userId, world: { pushTokens } }: Call) => {
    const tokens = pushTokens.get(userId) ?? new Set<string>();
    pushTokens.set(userId, tokens);
    return tokens;
  };
  const pushTokenOf = ({ body }: Call) => {
    if (typeof body.token !== "string" || !body.token) throw new Refusal(400, "TOKEN_REQUIRED");
    return body.token;
  };
  function addPushToken(call: Call) {
    const token = pushTokenOf(call);
    ownPushTokens(call).add(token);
    return { token, platform: "WEB" };
  }
  function dropPushToken(call: Call) {
    ownPushTokens(call).delete(pushTokenOf(call));
  }
  const listPushTokens = (call: Call) => ({ tokens: [...ownPushTokens(call)] });

  const auth = { api: "auth-api" } as const;
  const registry = { api: "auth-api", kind: "registry" } as const;
  return [
    route("DELETE", "/auth/logout", signOut, auth),
    route("DELETE", "/user", deleteAccount, auth),
    route("POST", "/notifications/push_token", addPushToken),
    route("DELETE", "/notifications/push_token", dropPushToken),
    route("GET", "/notifications/push_token", listPushTokens),
    route("POST", "/notifications/push_token", addPushToken, registry),
    route("DELETE", "/notifications/push_token", dropPushToken, registry),
    route("GET", "/notifications/push_tokens", listPushTokens, registry),
  ];
}
