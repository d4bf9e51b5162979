import { ArrowLeftRight } from "lucide-react";
import { Link } from "react-router";
import { useIncomingTransferOfferCount } from "@/entities/app-transfers/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { marketTransfersPath } from "@/shared/lib/routes/paths";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";

/** In the header of the market: it says so when somebody waits for an answer. */
export function TransfersLink() {
  const { t } = useI18n();
  const total = useIncomingTransferOfferCount();
  if (total === 0) {
    return (
      <Link
        to={marketTransfersPath()}
        aria-label={t("Передачи")}
        title={t("Передачи")}
        className={CHAT_HEADER_ROUND_BUTTON_CLASS}
      >
        <ArrowLeftRight aria-hidden className="size-[18px]" />
      </Link>
    );
  }
  const label = t("Вам предлагают передачу: {{total}}", { total });
  return (
    <Link
      to={marketTransfersPath()}
      aria-label={label}
      title={label}
      className="relative flex h-9 shrink-0 items-center gap-2 rounded-full border border-bubble-addressed-border bg-bubble-addressed px-3.5 font-medium text-mention text-ui outline-none focus-visible:focus-ring max-md:after:absolute max-md:after:inset-x-0 max-md:after:-inset-y-[5px]"
    >
      <ArrowLeftRight aria-hidden className="size-4" />
      {/* Beside it the title must have its place. */}
      <span className="max-xl:hidden">{label}</span>
      <span className="xl:hidden">{total}</span>
    </Link>
  );
}
