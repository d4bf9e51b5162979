import type { Price } from "@/entities/billing/records";
import { translate } from "@/shared/lib/i18n/translate";
import { formatMinorCurrency } from "@/shared/lib/money/formatMoney";
import { appToast } from "@/shared/lib/toast";

/** Whether the payment asks for what the button has named. If not, its new sum is told before anybody pays. */
export function isPriceAsShown({ currency, currencyAmount }: Price, shown: Price): boolean {
  if (currency === shown.currency && currencyAmount === shown.currencyAmount) return true;
  const amount = formatMinorCurrency(currencyAmount, currency);
  appToast.warning(translate("Цена изменилась: к оплате {{amount}}", { amount }));
  return false;
}
