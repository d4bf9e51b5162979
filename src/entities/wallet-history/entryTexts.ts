/*
 * Turns a wallet entry into the two texts of its row: a title and, for fines and for the debits of
 * a named app, a second line. `entryTitleAndKind` picks the arrangement and leaves the other
 * titles to `ledgerEntryTitle`, which goes from the most telling text to the vaguest: the deal
 * with its app, the credit kind, the promo code, then a general word.
 */
import { localizedText } from "@/entities/apps/records";
import type { LedgerEntry } from "@/entities/billing/records";
import { translate } from "@/shared/lib/i18n/translate";
import { creditKindLabel, fineReasonLabel, resourceKindLabel } from "./texts";

/** What was dealt with, when its name is known. */
const DEALS = new Map([
  ["APP_PURCHASE_HOLD", "Покупка: {{name}}"],
  ["APP_PURCHASE_HOLD_RETURN", "Возврат за покупку: {{name}}"],
  ["APP_SALE", "Продажа: {{name}}"],
  ["APP_TRANSFER_HOLD", "Получение: {{name}}"],
  ["APP_TRANSFER_HOLD_RETURN", "Возврат за передачу: {{name}}"],
  ["APP_TRANSFER_PROCEEDS", "Передача: {{name}}"],
]);

/** Debits that are no cost of an app, whichever app they name. */
const OWN_TITLE = new Set(["REFUND", "FINE", "SUBSCRIPTION_EXPIRY", "SUBSCRIPTION_PAUSE"]);

function ledgerEntryTitle(entry: LedgerEntry): string {
  const { appPurchase, creditKind, direction, installation, promoCode, resourceKind } = entry;
  const label = creditKindLabel(creditKind);
  const deal = DEALS.get(creditKind ?? "");
  if (deal) {
    const name = dealtApps(entry);
    const isCopy = creditKind === "APP_PURCHASE_HOLD" && appPurchase?.kind === "FORK";
    // Without a name the template would end in a bare colon, so the general label stands in, such
    // as "Покупка приложения".
    return name ? translate(isCopy ? "Покупка копии: {{name}}" : deal, { name }) : (label ?? "");
  }
  if (label && OWN_TITLE.has(creditKind ?? "")) return label;
  if (creditKind === "BONUS" && promoCode) return translate("Промокод {{code}}", { code: promoCode });
  // A credit of a kind that has no label still gets a title, "Пополнения".
  if (direction === "CREDIT") return label ?? translate("Пополнения");
  const cost = resourceKindLabel(resourceKind) ?? translate("Списания");
  return installation?.name ? `${cost} · ${installation.name}` : cost;
}

/** The title of a row, and what stands below it. */
export function entryTitleAndKind(entry: LedgerEntry): { title: string; kind: string | null } {
  const { creditKind, direction, fineReason, installation, resourceKind } = entry;
  if (creditKind === "FINE") return { title: ledgerEntryTitle(entry), kind: fineReasonLabel(fineReason) };
  // A refund is left out, so it keeps "Возврат" as its title even when it names an app.
  if (direction === "DEBIT" && creditKind !== "REFUND" && installation?.name) {
    return { title: installation.name, kind: resourceKindLabel(resourceKind) };
  }
  return { title: ledgerEntryTitle(entry), kind: null };
}

function dealtApps({ appPurchase, creditKind, transferredApps }: LedgerEntry): string {
  const isTransfer = creditKind?.startsWith("APP_TRANSFER");
  const apps = isTransfer ? transferredApps : appPurchase?.app ? [appPurchase.app] : [];
  // Trimmed here so that blank names can be dropped below: " Мельница " and "Лавка" give
  // "Мельница, Лавка", and no names give an empty string.
  const names = apps.map(({ name }) => localizedText(name).trim());
  return names.filter(Boolean).join(", ");
}
