import { expect, test } from "vitest";
import { toBillingError } from "@/entities/billing/errors";
import { parsePromoReward } from "@/entities/billing/records";
import { ApiError } from "@/shared/lib/http/ApiError";
import { makeMoney } from "@/shared/lib/money/money";
import { lowBalanceWarning } from "./balanceWarning";
import { promoCodeErrorText, promoRewardText } from "./promoCode";

const TERM = {
  id: "now",
  plan: { id: "start", name: "Старт" },
  source: "PAYMENT",
  channel: "SITE",
  tokens: 0,
  tokensFractions: 0,
  startsAt: 1,
  endsAt: 2,
};

test.each([
  ["0.5 left of a term", makeMoney(0, 5, 10), 100, { term: TERM }, "Токены закончились"],
  ["0.5 left without one", makeMoney(0, 5, 10), 100, { term: null }, "Остаток ниже вашей границы"],
  ["just the threshold", makeMoney(100, 0, 10), 100, undefined, undefined],
  ["no threshold", makeMoney(-5, 0, 10), null, null, undefined],
  ["an unreadable balance", null, 100, { term: TERM }, undefined],
])("%s: %s", (_, total, lowBalanceThreshold, subscription, title) => {
  expect(lowBalanceWarning({ total, lowBalanceThreshold, subscription })?.title).toBe(title);
});

const refusal = (status: number, error_code: string | null, rest: object = {}) =>
  toBillingError(new ApiError({ status, url: "/", errorCode: error_code, ...rest }));

test.each([
  [refusal(400, "PROMO_CODE_EXPIRED"), "Срок действия промокода истёк"],
  [refusal(404, "PROMO_CODE_NOT_FOUND"), "Такого промокода нет"],
  [refusal(404, null), "Промокоды пока недоступны на этом сервере"],
  [refusal(403, "PHONE_NOT_VERIFIED"), "Промокод можно ввести после подтверждения номера телефона"],
  [refusal(503, null), "Касса не отвечает"],
  [refusal(429, null, { headers: new Headers({ "retry-after": "120" }) }), /через 120 с$/],
  [refusal(429, null, { headers: new Headers({ "retry-after": "Wed, 21 Oct" }) }), /через минуту$/],
  [refusal(400, "constructor"), "Не получилось. Попробуйте ещё раз"],
  [new TypeError("offline"), "Не получилось. Попробуйте ещё раз"],
])("a promo code that fails with %s: %s", (error, text) => {
  expect(promoCodeErrorText(error)).toMatch(text);
});

const MARCH_5 = new Date(new Date().getFullYear(), 2, 5).getTime();
test.each([
  [null, "На баланс начислено 21 токен"],
  [{ started: true, ends_at: MARCH_5 }, "Подписка «Старт» активна до 5 марта"],
  [{ starts_at: MARCH_5 }, "Промо-срок «Старт» начнётся 5 марта — после оплаченных сроков"],
  [{}, "Промо-срок «Старт» начнётся после оплаченных сроков"],
])("a promo code for a plan with %j: %s", (subscription, text) => {
  const reward = parsePromoReward({
    reward_kind: subscription ? "SUBSCRIPTION_PLAN" : "BONUS",
    bonus: 21,
    subscription: subscription && { plan: { name: "Старт" }, ...subscription },
  });
  expect(reward && promoRewardText(reward)).toBe(text);
});
