/*
 * Steers sign-in, tokens and suspension from a test, and lists the codes that have been requested.
 * The controls change the service's shared `accounts` or the person that `user` names, so later
 * requests meet the new state.
 */
import { type SignInPlan, TOKEN_USES } from "../server/accounts.ts";
import { type Call, type Route, route } from "../server/route.ts";
import type { Service } from "../server/service.ts";
import { needText, readChoice, readNumber, readText } from "./input.ts";

export function accountControls(service: Service): Route[] {
  const { accounts } = service;

  function planSignIn({ body }: Call) {
    const phone = readText(body, "phone")?.replace(/[^\d+]/g, "");
    // One plan per phone: the older one goes before the new one is added. Phones are compared as
    // digits and plus signs, so "+7 (900) 1" becomes "+79001" and replaces a plan for that number.
    accounts.plans = accounts.plans.filter((plan) => plan.phone !== phone);
    accounts.plans.push({ ...(body as SignInPlan), phone });
  }

  function endTokens({ body }: Call) {
    const { id } = service.personOf(needText(body, "user"));
    for (const use of TOKEN_USES) {
      if (readChoice(body, use, ["expire", "revoke"])) accounts.endTokens(id, use);
    }
    const life = readNumber(body, "access_life_s");
    if (life !== undefined) accounts.setAccessLife(id, life);
  }

  function suspend({ body, world }: Call) {
    const person = service.personOf(needText(body, "user"));
    const reason = readText(body, "reason");
    // A missing or null reason lifts the suspension.
    person.suspended = reason === undefined ? null : { reason, at: world.clock.now() };
  }

  return [
    route("GET", "/codes", () =>
      [...accounts.codeRequests.values()].map(({ channel, code, id, phone }) => ({
        phone,
        request_id: id,
        code,
        channel,
      })),
    ),
    route("PUT", "/signin", planSignIn),
    route("POST", "/tokens", endTokens),
    route("PUT", "/suspend", suspend),
  ];
}
