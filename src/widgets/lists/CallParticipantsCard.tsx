import { PreviewCard } from "@base-ui/react/preview-card";
import type { ReactElement } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ParticipantsPreview } from "@/shared/ui/avatar/ParticipantsPreview";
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
      <ParticipantsPreview
        title={t("call.participantsLabel")}
        count={participantCount}
        participants={participants}
        align="end"
      />
    </PreviewCard.Root>
  );
}
