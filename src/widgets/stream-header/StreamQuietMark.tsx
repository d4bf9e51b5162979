import { BellOff } from "lucide-react";
import { useOverviewStream } from "@/entities/streams/chatLists";
import { muteUntilLabel, useMuteState } from "@/features/conversation-actions/mute";
import { useI18n } from "@/shared/lib/i18n/useI18n";

/** Beside the name of a stream that keeps silent, or calls its viewer only by name. */
export function StreamQuietMark({ teamId, streamId }: { teamId: string; streamId: string }) {
  const { t } = useI18n();
  const stream = useOverviewStream({ teamId, streamId });
  const mutedUntil = stream?.state?.mutedUntil ?? null;
  const isMuted = useMuteState(mutedUntil);
  if (!isMuted && stream?.notifications.type !== "MENTIONS") return null;
  const label =
    isMuted && mutedUntil !== null ? muteUntilLabel(mutedUntil) : t("Уведомления: только упоминания");
  return (
    <span role="img" aria-label={label} title={label} className="shrink-0 text-muted-foreground">
      <BellOff aria-hidden className="size-3.5" />
    </span>
  );
}
