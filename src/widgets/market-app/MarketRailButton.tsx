import { Store } from "lucide-react";
import { useLocation, useNavigate } from "react-router";
import { useIncomingTransferOfferCount } from "@/entities/app-transfers/queries";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { marketPath } from "@/shared/lib/routes/paths";
import { workspaceRouteParams } from "@/shared/lib/routes/workspaceRouteParams";

/** Leads to the apps that aren't installed yet. */
export function MarketRailButton() {
  const { t } = useI18n();
  const navigate = useNavigate();
  const isOpen = workspaceRouteParams(useLocation().pathname).isMarket;
  const total = useIncomingTransferOfferCount();
  const label = total > 0 ? t("Маркетплейс — передачи ждут ответа: {{total}}", { total }) : t("Маркетплейс");
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      aria-current={isOpen ? "page" : undefined}
      onClick={() => void navigate(marketPath())}
      className="group relative flex w-full shrink-0 justify-center outline-none"
    >
      <span className="absolute top-1/2 left-0 hidden h-6 w-[3px] -translate-y-1/2 rounded-r-full bg-primary group-aria-[current]:block" />
      <span className="relative flex size-11 items-center justify-center rounded-xl bg-accent text-muted-foreground transition-colors duration-hover group-hover:bg-accent-strong group-focus-visible:focus-ring group-aria-[current]:bg-primary-soft group-aria-[current]:text-primary">
        <Store aria-hidden className="size-5" />
        {total > 0 && (
          <i
            data-testid="rail-market-transfers-dot"
            className="absolute -top-0.5 -right-0.5 size-2.5 rounded-full bg-mention ring-2 ring-background"
          />
        )}
      </span>
    </button>
  );
}
