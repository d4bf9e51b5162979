import { Megaphone } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { useOwnBroadcast } from "./useOwnBroadcast";

/** Lets the next messages go into outside channels too. Stands in the composer. */
export default function BroadcastToggleButton() {
  const { t } = useI18n();
  const { isBroadcastEnabled, broadcastRecipients, toggleBroadcast } = useOwnBroadcast();
  const count = isBroadcastEnabled ? broadcastRecipients.length : 0;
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
