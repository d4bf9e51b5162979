import { tokenCountText } from "@/entities/billing/amountText";
import type { WalletBalance } from "@/entities/billing/records";
import { translate } from "@/shared/lib/i18n/translate";
import { moneyToNumber } from "@/shared/lib/money/money";

interface BalanceWarning {
  tone: "destructive" | "warning";
  title: string;
  text: string;
}

type Known = Pick<WalletBalance, "total" | "lowBalanceThreshold"> & {
  subscription?: Pick<NonNullable<WalletBalance["subscription"]>, "term"> | null;
};

/** What somebody has to know who has few tokens left. */
export function lowBalanceWarning({
  total,
  lowBalanceThreshold,
  subscription,
}: Known): BalanceWarning | null {
  if (!total) return null;
  const left = moneyToNumber(total);
  if (subscription?.term && left < 1) {
    return {
      tone: "destructive",
      title: translate("Токены закончились"),
      text: translate(
        "Модели ИИ в приложениях не отвечают, пока остаток меньше 1 токена. Сами приложения продолжают работать.",
      ),
    };
  }
  if (typeof lowBalanceThreshold !== "number" || left >= lowBalanceThreshold) return null;
  return {
    tone: "warning",
    title: translate("Остаток ниже вашей границы"),
    text: translate("Вы просили предупредить, когда останется меньше {{value}}.", {
      value: tokenCountText(lowBalanceThreshold),
    }),
  };
}
