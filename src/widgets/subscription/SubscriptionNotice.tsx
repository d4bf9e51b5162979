import { X } from "lucide-react";
import { Link } from "react-router";
import {
  attentionKey,
  isAttentionWarning,
  type SubscriptionAttention,
  useSubscriptionAttention,
} from "@/entities/billing/subscription";
import { formatBillingDate } from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { useNoticeDismissal } from "./useNoticeDismissal";

/** One line about what the subscription needs of its owner. */
export default function SubscriptionNotice() {
  const { t } = useI18n();
  const { attention } = useSubscriptionAttention();
  const { dismiss, isDismissed } = useNoticeDismissal(attention && attentionKey(attention));
  if (!attention || isDismissed) return null;
  const { text, action } = noticeTexts(attention);
  return (
    <div
      role="status"
      className={mergeClassNames(
        "flex h-8 min-w-0 items-center gap-2 rounded-full bg-card pr-1 pl-3.5 text-ui shadow-card",
        isAttentionWarning(attention) && "bg-warning-soft text-warning shadow-none",
      )}
    >
      <span title={text} className="min-w-0 truncate">
        {text}
      </span>
      <Link
        to={subscriptionPath()}
        className="shrink-0 rounded-sm font-medium text-primary underline-offset-4 outline-none hover:underline focus-visible:focus-ring"
      >
        {action}
      </Link>
      <TooltipIconButton
        tooltip={t("Скрыть")}
        size="icon-xs"
        className="rounded-full text-muted-foreground"
        onClick={dismiss}
      >
        <X />
      </TooltipIconButton>
    </div>
  );
}

function noticeTexts(attention: SubscriptionAttention): { text: string; action: string } {
  switch (attention.kind) {
    case "none":
      return {
        text: translate("Подписки нет — приложения не запускаются"),
        action: translate("Оформить подписку"),
      };
    case "retry":
      return {
        text: translate("Не удалось списать оплату за продление"),
        action: translate("Открыть подписку"),
      };
    case "ending": {
      const { endsAt, plan } = attention.term;
      return {
        text: translate("«{{plan}}» закончится {{date}} — автопродление выключено", {
          plan: plan.name,
          date: formatBillingDate(endsAt),
        }),
        action: translate("Продлить"),
      };
    }
    case "tokensOut":
      return { text: translate("Токены подписки закончились"), action: translate("Открыть подписку") };
  }
}
