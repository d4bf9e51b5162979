/*
 * Turns a question about launching an app into the words a dialog shows. `AppPurchasePrompt` pairs
 * the app with a step, and the step decides what else comes along: a price, a plan limit or
 * nothing. `purchasePromptTexts` switches on that step and gives back plain strings, so it holds
 * no state and decides nothing about what a confirmation does. Prices in the texts and the
 * emphasised words go through the same `priceValues`, which keeps the two in agreement.
 */
import { appDisplayName } from "@/entities/apps/addresses";
import { formatTokenPrice } from "@/entities/apps/prices";
import type { CatalogApp } from "@/entities/apps/records";
import { translate } from "@/shared/lib/i18n/translate";

/** What the viewer is asked before an app is launched, or after the service has refused to. */
export type AppPurchasePrompt = { item: CatalogApp } & (
  | { step: "notice" | "insufficientFunds" | "subscriptionRequired" }
  | { step: "purchase" | "priceChanged"; price: number }
  /** Null: how many apps run isn't told. */
  | { step: "installationLimit"; limit: { running: number; max: number } | null }
);

interface PromptTexts {
  title: string;
  paragraphs: string[];
  /** The words of a paragraph that count most. */
  emphasis?: string;
  confirmLabel: string;
}

/**
 * Kept here as the untranslated key and passed to `translate` on each call. Translating it at load
 * time would fix the language of that moment.
 */
const RUNS_ELSEWHERE = "Приложение работает в Quillo, на сервере — на компьютер ничего не скачивается.";

/**
 * `price` is the formatted string that is put in the text, while `count` carries the raw number,
 * so that the wording can depend on the amount and not on its formatting.
 */
const priceValues = (price: number) => ({ price: formatTokenPrice(price), count: price });
export const tokenPriceText = (price: number) => translate("{{price}} токен", priceValues(price));

export function purchasePromptTexts(prompt: AppPurchasePrompt): PromptTexts {
  const name = appDisplayName(prompt.item);
  // No default branch: every step returns, so under strict null checks a step added to the union
  // without a case here fails to compile.
  switch (prompt.step) {
    case "notice":
      return {
        title: translate("Запустить «{{name}}»?", { name }),
        paragraphs: [
          translate(RUNS_ELSEWHERE),
          translate(
            "Его обращения к моделям оплачиваются токенами из вашего кошелька, а работающее приложение занимает место в пределе плана подписки.",
          ),
        ],
        confirmLabel: translate("Запустить"),
      };
    case "purchase":
      return {
        title: translate("Купить «{{name}}»?", { name }),
        paragraphs: [
          translate(RUNS_ELSEWHERE),
          translate(
            "С баланса один раз спишется {{price}} токен. Запустить снова после удаления — бесплатно.",
            priceValues(prompt.price),
          ),
          translate(
            "Дальше обращения приложения к моделям тоже оплачиваются из вашего кошелька, а работающее приложение занимает место в пределе плана подписки.",
          ),
        ],
        emphasis: tokenPriceText(prompt.price),
        confirmLabel: translate("Купить"),
      };
    // `prompt.price` is the new price. The old one isn't part of the prompt and so can't be
    // mentioned.
    case "priceChanged":
      return {
        title: translate("Цена изменилась"),
        paragraphs: [
          translate("«{{name}}» теперь стоит {{price}} токен. Купить по новой цене?", {
            name,
            ...priceValues(prompt.price),
          }),
        ],
        emphasis: tokenPriceText(prompt.price),
        confirmLabel: translate("Купить"),
      };
    case "insufficientFunds":
      return {
        title: translate("Не хватает средств"),
        paragraphs: [translate("Пополните баланс и попробуйте снова.")],
        confirmLabel: translate("Пополнить"),
      };
    case "subscriptionRequired":
      return {
        title: translate("Нужна подписка"),
        paragraphs: [
          translate("Без подписки приложения не запускаются. Оформите её — и запустите «{{name}}».", {
            name,
          }),
        ],
        confirmLabel: translate("Оформить подписку"),
      };
    // With a limit of `{ running: 3, max: 3 }` both numbers fill the first text; with null the
    // second text says the same without numbers.
    case "installationLimit":
      return {
        title: translate("Достигнут предел плана"),
        paragraphs: [
          prompt.limit
            ? translate(
                "Работают {{running}} из {{max}} приложений по плану. Остановите другое приложение или повысьте план.",
                prompt.limit,
              )
            : translate(
                "Работает столько приложений, сколько разрешает план. Остановите другое приложение или повысьте план.",
              ),
        ],
        confirmLabel: translate("Повысить план"),
      };
  }
}
