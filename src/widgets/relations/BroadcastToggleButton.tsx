/*
 * Switches broadcasting for the next messages on and off, with the state and the toggle both taken
 * from useOwnBroadcast. Mobile layouts get a menu item with a text for the state, others a round
 * button that is pressed and tinted while on.
 */
import { Megaphone } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { SheetMenuItem } from "@/shared/ui/SheetMenuItem";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { useOwnBroadcast } from "./useOwnBroadcast";

/** Lets the next messages go into outside channels too. Stands in the composer, on phones in the menu of its button. */
export default function BroadcastToggleButton() {
  const { t } = useI18n();
  const isMobile = useIsMobileLayout();
  const { isBroadcastEnabled, broadcastRecipients, toggleBroadcast } = useOwnBroadcast();
  // Counts as zero while switched off, even if recipients are still kept, so the badge doesn't
  // suggest that messages go out to them.
  const count = isBroadcastEnabled ? broadcastRecipients.length : 0;
  if (isMobile) {
    // Only the switched-on state has a text; off is shown by its absence. The number of recipients
    // appears on the desktop button alone.
    const state = isBroadcastEnabled ? t("вкл.") : undefined;
    return <SheetMenuItem icon={Megaphone} label={t("Канал")} state={state} onClick={toggleBroadcast} />;
  }
  return (
    <TooltipIconButton
      tooltip={t("Внешние сообщения")}
      aria-pressed={isBroadcastEnabled}
      className={mergeClassNames(
        "relative mb-0.5 size-9 rounded-full text-muted-foreground hover:text-foreground",
        isBroadcastEnabled && "bg-primary-soft text-primary hover:text-primary",
      )}
      onClick={toggleBroadcast}
    >
      <Megaphone aria-hidden className="size-[18px]" />
      {count > 0 && (
        <span className="absolute -top-0.5 -right-0.5 min-w-4 rounded-full bg-primary px-1 font-semibold text-2xs text-primary-foreground leading-4">
          {count}
        </span>
      )}
    </TooltipIconButton>
  );
}
