/*
 * Two decorations for the viewer's picture: a ring with a crown that links to the subscription,
 * and a soft glow. Both read the term from the same hook and render nothing without one, so they
 * come and go together.
 */
import { Crown } from "lucide-react";
import { Link } from "react-router";
import { useSubscriptionAttention } from "@/entities/billing/subscription";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

/** Marks the viewer's picture, over which it lies, while they have a subscription. */
export function PlanBadge() {
  const { t } = useI18n();
  const { term } = useSubscriptionAttention();
  if (!term) return null;
  const label = t("Подписка «{{plan}}»", { plan: term.plan.name });
  // The ring covers the whole picture but lets pointer events through, so what lies beneath can
  // still be clicked. The crown link turns them on again for itself.
  return (
    <span
      data-testid="rail-plan-badge"
      className="pointer-events-none absolute inset-0 rounded-full ring-2 ring-primary/60 ring-offset-2 ring-offset-transparent"
    >
      <Link
        to={subscriptionPath()}
        aria-label={label}
        title={label}
        className="pointer-events-auto absolute -right-1 -bottom-1 flex size-4 items-center justify-center rounded-full bg-primary text-primary-foreground outline-none ring-2 ring-background focus-visible:focus-ring"
      >
        <Crown aria-hidden className="size-2.5 [stroke-width:2.25]" />
      </Link>
    </span>
  );
}

/** A light behind the viewer's picture while they have a subscription. */
export function PlanGlow({ className }: { className?: string }) {
  const { term } = useSubscriptionAttention();
  if (!term) return null;
  // Size and place must come from className, since the base classes set neither. It is hidden from
  // screen readers, as the badge already names the plan.
  return (
    <span
      aria-hidden
      data-testid="rail-plan-glow"
      className={mergeClassNames(
        "pointer-events-none absolute bg-[radial-gradient(closest-side,var(--primary),transparent)] opacity-20",
        className,
      )}
    />
  );
}
