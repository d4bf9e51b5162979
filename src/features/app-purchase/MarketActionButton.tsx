import { LoaderCircle, RefreshCw } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button, type ButtonProps } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { MarketAppView } from "./useMarketAppAction";

interface MarketActionButtonProps extends Pick<ButtonProps, "size" | "className"> {
  view: MarketAppView;
  /** For an app that is there, though not in the viewer's list: its page knows more. */
  onOpenPage?: () => void;
  /** The button stands many times on one screen. */
  isSoft?: boolean;
}

/** The one thing to do with an app of the market. */
export function MarketActionButton({
  view: { state, action },
  onOpenPage,
  isSoft = false,
  className,
  ...rest
}: MarketActionButtonProps) {
  const { t } = useI18n();
  const isInstalled = state === "installed";
  if (!action) {
    if (!isInstalled || !onOpenPage) return null;
    return (
      <Button {...rest} variant="outline" className={className} onClick={onOpenPage}>
        {t("Открыть")}
      </Button>
    );
  }
  const { label, isBusy, run } = action;
  return (
    <Button
      {...rest}
      variant={isInstalled ? "outline" : "default"}
      disabled={isBusy}
      aria-busy={isBusy}
      onClick={run}
      className={mergeClassNames(
        isSoft &&
          !isInstalled &&
          "bg-primary-soft text-primary hover:bg-[color-mix(in_srgb,var(--primary-soft),var(--primary)_12%)]",
        className,
      )}
    >
      {isBusy ? (
        <LoaderCircle aria-hidden className="animate-spin" />
      ) : (
        state === "outdated" && <RefreshCw aria-hidden />
      )}
      {label}
    </Button>
  );
}
