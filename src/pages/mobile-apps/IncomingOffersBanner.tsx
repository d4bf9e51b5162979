/*
 * Shows how many transfers of apps are offered to the viewer, as a link to the market's page of
 * transfers. The count comes from a query hook, so the banner needs no props and can stand on a
 * page unconditionally.
 */
import { ArrowLeftRight, ChevronRight } from "lucide-react";
import { Link } from "react-router";
import { useIncomingTransferOfferCount } from "@/entities/app-transfers/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { marketTransfersPath } from "@/shared/lib/routes/paths";

/** Somebody wants to hand apps over to the viewer. */
export function IncomingOffersBanner() {
  const { t } = useI18n();
  const total = useIncomingTransferOfferCount();
  // Hooks have to run in the same order on each render, so this exit stands below both of them.
  if (total === 0) return null;
  return (
    <Link
      to={marketTransfersPath()}
      className="mt-2 flex h-11 items-center gap-2.5 rounded-2xl border border-bubble-addressed-border bg-bubble-addressed px-4 font-medium text-mention text-sm outline-none focus-visible:focus-ring"
    >
      <ArrowLeftRight aria-hidden className="size-4" />
      {t("Вам предлагают передачу: {{total}}", { total })}
      <ChevronRight aria-hidden className="ml-auto size-4" />
    </Link>
  );
}
