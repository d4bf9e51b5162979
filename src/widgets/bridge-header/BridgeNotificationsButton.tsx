import { Bell, BellOff } from "lucide-react";
import { useBridge } from "@/entities/bridges/queries";
import { MuteUntilMenu } from "@/features/conversation-actions/MuteUntilMenu";
import { muteUntilLabel, useMuteState } from "@/features/conversation-actions/mute";
import { useBridgeMute } from "@/features/conversation-actions/useBridgeMute";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { HEADER_BUTTON_CLASS } from "./headerButtonClass";

/** Mutes all dialogs of a bridge at once. */
export function BridgeNotificationsButton({ bridgeId }: { bridgeId: string }) {
  const { t } = useI18n();
  const mutedUntil = useBridge(bridgeId).data?.mutedUntil;
  const isMuted = useMuteState(mutedUntil ?? null);
  const { mutate, isPending } = useBridgeMute(bridgeId);
  if (mutedUntil === undefined) return null;

  const name = t("Уведомления моста");
  const label = isMuted && mutedUntil !== null ? `${name}: ${muteUntilLabel(mutedUntil)}` : name;
  const Icon = isMuted ? BellOff : Bell;
  return (
    <Popover>
      <PopoverTrigger
        title={label}
        aria-label={label}
        className={mergeClassNames(HEADER_BUTTON_CLASS, isMuted && "md:bg-muted dark:md:bg-muted")}
      >
        <Icon aria-hidden />
      </PopoverTrigger>
      <PopoverContent align="end" sideOffset={8} aria-label={name} className="gap-0 p-1.5">
        <MuteUntilMenu mutedUntil={mutedUntil} onChange={mutate} disabled={isPending} />
      </PopoverContent>
    </Popover>
  );
}
