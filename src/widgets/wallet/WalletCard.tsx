import type { ReactNode } from "react";
import { PageCard } from "@/shared/ui/settings/PageCard";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { useSettingsSectionTitle } from "@/shared/ui/settings/settingsShell";

interface WalletCardProps {
  title: string;
  /** Stands at the end of the title's line. */
  aside?: ReactNode;
  children: ReactNode;
}

/** One subject of the wallet. Between the other settings it needs no card. */
export function WalletCard({ title, aside, children }: WalletCardProps) {
  const isInSection = useSettingsSectionTitle() !== null;
  if (isInSection) {
    return (
      <SettingsGroup title={title} aside={aside && <span className="text-xs">{aside}</span>}>
        <div className="px-1 text-sm">{children}</div>
      </SettingsGroup>
    );
  }
  return (
    <PageCard aria-label={title}>
      <div className="mb-3 flex min-h-5 items-baseline justify-between gap-3">
        <h3 className="font-semibold">{title}</h3>
        {aside && <span className="text-muted-foreground text-xs">{aside}</span>}
      </div>
      {children}
    </PageCard>
  );
}

/** What all come to, with what it counts. */
export const CardTotal = ({ amount, children }: { amount: string; children: string }) => (
  <>
    <b className="font-semibold text-foreground">{amount}</b> {children}
  </>
);
