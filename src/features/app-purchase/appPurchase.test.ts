import { expect, test } from "vitest";
import {
  type CatalogApp,
  type Installation,
  parseCatalogApp,
  parseInstallation,
} from "@/entities/apps/records";
import { ApiError } from "@/shared/lib/http/ApiError";
import { catalogAppInstallState } from "./installState";
import { purchasePromptTexts } from "./purchasePrompt";
import { promptAfter } from "./useAppPurchaseFlow";

const item = parseCatalogApp({ id: "polls", name: "Опросы", latest_version: "1.4" }) as CatalogApp;

const refusal = (status: number, error_code?: string, data?: object) =>
  new ApiError({ status, url: "/apps/polls/install", body: { error_code, data }, errorCode: error_code });

test.each([
  ["a new price", refusal(409, "PRICE_CHANGED", { price: 250 }), /теперь стоит 250 токенов/, "Купить"],
  ["it is free now", refusal(409, "PRICE_CHANGED", { price: 0 }), /на сервере/, "Запустить"],
  ["no plan", refusal(409, "SUBSCRIPTION_REQUIRED"), /Без подписки/, "Оформить подписку"],
  [
    "a full plan",
    refusal(409, "SUBSCRIPTION_INSTALLATION_LIMIT", {
      running_installations: 3,
      max_running_installations: 3,
    }),
    /Работают 3 из 3/,
    "Повысить план",
  ],
  [
    "a full plan of unknown size",
    refusal(409, "SUBSCRIPTION_INSTALLATION_LIMIT"),
    /столько/,
    "Повысить план",
  ],
  ["too few tokens", refusal(402), /Пополните баланс/, "Пополнить"],
])("a refusal leads on: %s", (_, error, words, confirmLabel) => {
  const prompt = promptAfter(error, item);
  const texts = prompt && purchasePromptTexts(prompt);
  expect(texts?.paragraphs.join(" ")).toMatch(words);
  expect(texts?.confirmLabel).toBe(confirmLabel);
});

test("what nobody can help is no question", () => {
  expect(promptAfter(refusal(502), item)).toBeNull();
  expect(promptAfter(refusal(409, "PRICE_CHANGED"), item)).toBeNull();
});

test.each([
  ["an older version runs", [{ version: "1.3" }], "outdated"],
  ["the latest runs", [{ version: "1.4" }], "installed"],
  ["it is somebody else's", [{ version: "1.3", is_owner: false, installed_user_id: "kira" }], "none"],
  ["nothing runs", [], "none"],
])("whether an app is the viewer's: %s", (_, installed, state) => {
  const installations = installed.map(
    (fields) => parseInstallation({ id: "one", app_global_id: "polls", ...fields }) as Installation,
  );
  expect(catalogAppInstallState(installations, item)).toBe(state);
});
