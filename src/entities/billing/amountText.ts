import { translate } from "@/shared/lib/i18n/translate";
import { formatGroupedInteger, formatMoney } from "@/shared/lib/money/formatMoney";
import type { MoneyValue } from "@/shared/lib/money/money";

/** An amount that couldn't be read is not the same as nothing. */
export const amountText = (amount: MoneyValue | null | undefined) => (amount ? formatMoney(amount) : "—");

/** "5 токенов". */
export const tokenCountText = (count: number) =>
  translate("{{price}} токен", { price: formatGroupedInteger(count), count });
