import { PreviewCard } from "@base-ui/react/preview-card";
import type { ReactElement } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ParticipantList } from "@/shared/ui/avatar/ParticipantList";
import type { CallPresenceBadgeProps } from "./CallPresenceBadge";

interface CallParticipantsCardProps
  extends Required<Pick<CallPresenceBadgeProps, "participants" | "participantCount">> {
  badge: ReactElement;
}

/** Who is in a call, while one looks at its badge. */
export default function CallParticipantsCard({
  badge,
  participants,
  participantCount,
}: CallParticipantsCardProps) {
  const { t } = useI18n();
  return (
    <PreviewCard.Root>
      <PreviewCard.Trigger render={badge} delay={120} closeDelay={120} />
      <PreviewCard.Portal>
        <PreviewCard.Positioner side="top" align="end" sideOffset={8} className="z-popover">
          <PreviewCard.Popup className="popup-motion max-h-[min(var(--available-height),70vh)] min-w-44 max-w-72 overflow-y-auto rounded-xl border border-border bg-popover px-1.5 pb-1.5 text-popover-foreground shadow-popover">
            <p className="sticky top-0 z-sticky bg-popover px-1.5 pt-2.5 pb-1 text-muted-foreground text-xs">
              {t("call.participantsLabel")} · {participantCount}
            </p>
            <ParticipantList participants={participants} />
          </PreviewCard.Popup>
        </PreviewCard.Positioner>
      </PreviewCard.Portal>
    </PreviewCard.Root>
  );
}
