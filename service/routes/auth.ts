import { randomUUID } from "node:crypto";
import { addPerson, openSystemChat } from "../data/newPerson.ts";
import type { Person, World } from "../data/world.ts";
import type { Accounts, CodeRequest } from "../server/accounts.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";

const CODE_LIFE_MS = 5 * 60_000;
const RESEND_AFTER_S = 30;
const seconds = (ms: number) => Math.floor(ms / 1000);

const LIMITS: Record<string, string> = {
  SMS_RESEND_TOO_SOON: "Код уже отправлен",
  SMS_PHONE_HOURLY_LIMIT: "Слишком много запросов кода на этот номер",
  SMS_PHONE_DAILY_LIMIT: "На сегодня запросы кода на этот номер закончились",
  SMS_IP_HOURLY_LIMIT: "Слишком много запросов кода с этой сети",
  SMS_GLOBAL_LIMIT: "Сервис отправки кодов перегружен",
};

function refuseCode(code: string, data: Record<string, unknown> = {}): never {
  const isLimit = code in LIMITS;
  const wait = isLimit ? { retry_after: RESEND_AFTER_S, ...data } : data;
  throw new Refusal(isLimit ? 429 : 400, code, {
    data: wait,
    message: LIMITS[code],
    headers: isLimit ? { "retry-after": String(wait.retry_after) } : undefined,
  });
}

/** Each region signs in its own numbers; the plain base takes all of them. */
function refuseOtherRegion({ base, origin, headers }: Call, phone: string): void {
  const location = phone.startsWith("+998") ? "UZB" : phone.startsWith("+7") ? "RUS" : "OTHER";
  const isElsewhere =
    (base === "/auth-api-ru" && location === "UZB") || (base === "/auth-api-uz" && location === "RUS");
  if (!isElsewhere) return;
  const home = origin || `http://${headers.host ?? "localhost"}`;
  refuseCode("WRONG_LOCATION", { location, auth_api: home, general_api: home });
}

/** Somebody whom nobody knows yet must still give a name. */
function signUp(world: World, phone: string): Person {
  const person = addPerson(world, phone, "");
  person.nameRequired = true;
  openSystemChat(world, person.id);
  return person;
}

export function authRoutes(accounts: Accounts): Route[] {
  function requestCode(call: Call) {
    const now = call.world.clock.now();
    const phone = `+${String(call.body.phone ?? "").replace(/\D/g, "")}`;
    if (phone.length < 8) throw new Refusal(400, "INVALID_PHONE", { message: "Неверный номер телефона" });
    const plan = accounts.planFor(phone);
    if (plan?.error_code) {
      accounts.dropPlan(plan);
      refuseCode(plan.error_code, plan.data);
    }
    refuseOtherRegion(call, phone);
    for (const earlier of accounts.codeRequests.values()) {
      if (earlier.phone !== phone) continue;
      if (earlier.resendAt > now) {
        refuseCode("SMS_RESEND_TOO_SOON", { retry_after: Math.ceil((earlier.resendAt - now) / 1000) });
      }
      accounts.codeRequests.delete(earlier.id);
    }
    const resendAfter = plan?.resend_after_s ?? RESEND_AFTER_S;
    const request: CodeRequest = {
      id: randomUUID(),
      phone,
      code: plan?.code ?? "123456789".slice(0, plan?.code_length ?? 6),
      isExact: Boolean(plan?.code),
      attemptsLeft: plan?.attempts ?? 5,
      expiresAt: now + CODE_LIFE_MS,
      resendAt: now + resendAfter * 1000,
      channel: call.body.force === "sms" ? "sms" : (plan?.channel ?? "sms"),
      plan,
    };
    accounts.codeRequests.set(request.id, request);
    return {
      request_id: request.id,
      expires_at: seconds(request.expiresAt),
      resend_after: resendAfter,
      code_length: request.code.length,
      attempts_left: request.attemptsLeft,
      channel: request.channel,
    };
  }

  function checkCode({ body, world }: Call) {
    const now = world.clock.now();
    const request = accounts.codeRequests.get(String(body.request_id));
    if (!request || request.expiresAt <= now || request.attemptsLeft <= 0) {
      throw new Refusal(400, "INVALID_CODE", {
        message: "Код больше не действует",
        data: { attempts_left: 0 },
      });
    }
    const code = String(body.code ?? "");
    const isRight = request.isExact
      ? code === request.code
      : /^\d+$/.test(code) && code.length === request.code.length && Number(code) !== 0;
    if (!isRight) {
      request.attemptsLeft -= 1;
      throw new Refusal(400, "INVALID_CODE", {
        message: "Неверный код",
        data: { attempts_left: request.attemptsLeft },
      });
    }
    accounts.codeRequests.delete(request.id);
    accounts.dropPlan(request.plan);
    const person =
      [...world.people.values()].find(({ phone }) => phone === request.phone) ?? signUp(world, request.phone);
    const isNew = request.plan?.is_new_user ?? person.nameRequired;
    return { ...accounts.issue(person.id, now), is_new_user: isNew };
  }

  function renew({ body, world }: Call) {
    const renewed = accounts.renew(String(body.refresh ?? ""), world.clock.now());
    if (!renewed || !world.people.has(renewed.userId)) throw new Refusal(401, "UNAUTHORIZED");
    return renewed.pair;
  }

  const auth = { api: "auth-api", open: true } as const;
  return [
    route("POST", "/auth/sms", requestCode, auth),
    route("POST", "/auth/sms/verify", checkCode, auth),
    route("POST", "/auth/refresh", renew, auth),
  ];
}
