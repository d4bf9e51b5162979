/*
 * Words the checkout by the kind of purchase: its title, when the term starts and how long it
 * runs. START and UPGRADE begin at payment, while a prepaid term follows the running one.
 */
import type { PurchaseKind, SubscriptionPlan } from "@/entities/billing/records";
import { formatBillingDate } from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";

export function checkoutTitle(kind: PurchaseKind, { name: plan }: SubscriptionPlan): string {
  if (kind === "START") return translate("Оформить «{{plan}}»", { plan });
  if (kind === "UPGRADE") return translate("Перейти на «{{plan}}» сейчас", { plan });
  return translate("Следующий срок — «{{plan}}»", { plan });
}

/** `termEndsAt`: when the running term ends. */
export function checkoutStartText(kind: PurchaseKind, termEndsAt: number | null): string {
  if (kind === "START") return translate("Срок начнётся сразу после оплаты.");
  if (kind === "UPGRADE") {
    return translate(
      "Новый срок начнётся сразу после оплаты по полной цене. Остаток токенов текущего срока перейдёт в новый.",
    );
  }
  // Without a known end, the sentence still says what the term waits for, but names no date.
  if (termEndsAt === null) return translate("Срок начнётся, когда закончится текущий.");
  const date = formatBillingDate(termEndsAt);
  return translate("Срок начнётся {{date}}, когда закончится текущий.", { date });
}

export function checkoutTermText(
  kind: PurchaseKind,
  { termDays }: SubscriptionPlan,
  termEndsAt: number | null,
): string {
  // The length is worded first and then put into either sentence. For 30 days, UPGRADE counts them
  // from today, and PREPAY with a known end counts them from that date.
  const days = translate("{{count}} день", { count: termDays });
  return kind === "PREPAY" && termEndsAt !== null
    ? translate("{{days}} с {{date}}", { days, date: formatBillingDate(termEndsAt) })
    : translate("{{days}} с сегодня", { days });
}
