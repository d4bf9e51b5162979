/*
 * Draws the bar at the top of a page in the mobile layout and nothing elsewhere. The outer
 * component only asks for the layout; the inner one lays out the back button or its replacement,
 * the title and the page's own children. The back button picks its way when pressed.
 */
import { ChevronLeft } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useBackNavigation, useReturnTo } from "@/shared/lib/routes/useBackNavigation";
import { Button } from "./Button";

interface MobilePageHeaderProps {
  title: string;
  /** Where the back button leads; without it to the page before. */
  backTo?: string;
  /**
   * True when left out, so `leading` shows only where this is false.
   */
  showBack?: boolean;
  /** Stands in the back button's place. */
  leading?: ReactNode;
  children?: ReactNode;
}

/** Heads a page on phones; wide layouts have their own headers. */
export function MobilePageHeader(props: MobilePageHeaderProps) {
  // In a wide layout this gives `false`, which React draws as nothing.
  return useIsMobileLayout() && <PageHeader {...props} />;
}

function PageHeader({ title, backTo, showBack = true, leading, children }: MobilePageHeaderProps) {
  return (
    <header className="sticky top-0 z-sticky flex min-h-12 shrink-0 items-center gap-1 bg-background/80 px-2 backdrop-blur-md">
      {showBack ? <BackButton to={backTo} /> : leading}
      <h1 className="min-w-0 flex-1 truncate px-2 font-semibold text-lg">{title}</h1>
      {children}
    </header>
  );
}

function BackButton({ to }: { to?: string }) {
  const { t } = useI18n();
  // Both hooks run on each render, as hooks must; the press then uses one of them. An empty `to`
  // counts as none.
  const returnTo = useReturnTo();
  const goBack = useBackNavigation();
  return (
    <Button
      variant="ghost"
      aria-label={t("Назад")}
      onClick={() => (to ? returnTo(to) : goBack())}
      className="size-10 rounded-xl px-0 text-primary [&_svg]:size-6"
    >
      <ChevronLeft className="rtl:rotate-180" />
    </Button>
  );
}
