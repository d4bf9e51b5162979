import { expect, test } from "vitest";
import { parseTransferOffer } from "@/entities/app-transfers/records";
import { ApiError } from "@/shared/lib/http/ApiError";
import {
  existingTransferOfferId,
  insufficientFundsDetail,
  removedGiverCopyNames,
  transferErrorText,
  transferOfferSummary,
  transferOfferTitle,
} from "./texts";

const offerOf = (wire: object) => {
  const offer = parseTransferOffer({
    id: "o",
    kind: "CARDS",
    giver_user_id: "g",
    receiver_user_id: "r",
    receiver: { name: "Илья" },
    ...wire,
  });
  if (!offer) throw new Error("no offer");
  return offer;
};
const refusal = (status: number, error_code: string | null, data = {}) =>
  new ApiError({ status, url: "/transfer-offers", errorCode: error_code, body: { error_code, data } });

test("an offer is told in a sentence, whatever it lacks", () => {
  const one = offerOf({ kind: "INSTALLATIONS", installations: [{ id: "1", name: "Касса" }] });
  expect(transferOfferTitle(one)).toBe("Установка «Касса»");
  expect(transferOfferSummary(one, "giver")).toBe("Вы предлагаете установку «Касса»");
  const two = offerOf({
    cards: [{ app_global_id: "A", name: { ru: "Меню" } }, { app_global_id: "b" }],
    giver_copies_removed: ["a", "x"],
  });
  expect(transferOfferSummary(two, "receiver")).toBe(
    "Отдающий предлагает вам приложения «Меню», «без названия»",
  );
  expect(removedGiverCopyNames(two)).toEqual(["Меню", "без названия"]);
});

test.each([
  ["no answer at all", new TypeError("Failed to fetch"), "Не вышло"],
  ["a known refusal", refusal(400, "TRANSFER_TO_SELF"), "Себе передать нельзя — выберите другого человека"],
  ["an unknown one", refusal(503, "SOMETHING"), "Не вышло"],
  ["a service that is away", refusal(503, null), "Сервис передачи временно недоступен — попробуйте позже"],
  [
    "a plan without places",
    refusal(409, "SUBSCRIPTION_INSTALLATION_LIMIT", {
      running_installations: 3,
      max_running_installations: 3,
      incoming_installations: 2,
    }),
    "План разрешает 3 работающих приложений, работают 3, а принять нужно 2 — остановите лишние или повысьте план",
  ],
])("%s", (_, error, text) => {
  expect(transferErrorText(error, "Не вышло")).toBe(text);
});

test("a refusal tells the way out of it", () => {
  expect(existingTransferOfferId(refusal(409, "TRANSFER_OFFER_EXISTS", { offer_id: "O" }))).toBe("o");
  const data = { balance: 5, price: 300, fraction_scale: 100 };
  const short = refusal(402, "INSUFFICIENT_FUNDS", data);
  expect(insufficientFundsDetail(short)).toEqual({
    price: 300,
    balance: { units: 5, fractions: 0, scale: 100 },
  });
  expect(insufficientFundsDetail(refusal(402, null, { ...data, fraction_scale: 0 }))).toBeNull();
});
