import { isMoneyNegative, type MoneyValue, moneyToNumber } from "@/shared/lib/money/money";

export type BalanceTone = "normal" | "low" | "negative";

/** How a balance is coloured. */
export function balanceTone(balance: MoneyValue | null, lowThreshold?: number | null): BalanceTone {
  if (!balance) return "normal";
  if (isMoneyNegative(balance)) return "negative";
  return typeof lowThreshold === "number" && moneyToNumber(balance) < lowThreshold ? "low" : "normal";
}
