/*
 * Shows the first few participants as overlapping pictures with a "+N" for the rest, inside the
 * trigger of a preview card that lists everybody. Screen readers get one image whose label names
 * all participants, also those behind the "+N". The pictures come from the cut list, the card and
 * the label from the full one.
 */
import { PreviewCard } from "@base-ui/react/preview-card";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { ParticipantPicture, type PictureSize, type ShownParticipant } from "./ParticipantList";
import { ParticipantsPreview } from "./ParticipantsPreview";

interface ParticipantAvatarStackProps {
  participants: ShownParticipant[];
  maxVisible?: number;
  label?: string;
  size?: PictureSize;
  className?: string;
}

export function ParticipantAvatarStack({
  participants,
  maxVisible = 3,
  label,
  size = "sm",
  className,
}: ParticipantAvatarStackProps) {
  const { t } = useI18n();
  // Stands after the hook, since React needs the same hooks in the same order on each render.
  if (participants.length === 0) return null;

  const title = label ?? t("Участники");
  // At least one picture is shown, even for a `maxVisible` of 0 or less. With 5 participants and
  // the default 3, `shown` has 3 and `restCount` is 2, drawn as "+2".
  const shown = participants.slice(0, Math.max(maxVisible, 1));
  const restCount = participants.length - shown.length;

  return (
    <PreviewCard.Root>
      <PreviewCard.Trigger
        // Not a button: the stack also stands inside cards that are pressed as a whole.
        render={<span />}
        role="img"
        tabIndex={0}
        delay={120}
        closeDelay={120}
        aria-label={`${title}: ${participants.map(({ name }) => name).join(", ")}`}
        className={mergeClassNames(
          "inline-flex shrink-0 items-center rounded-full outline-none focus-visible:focus-ring",
          className,
        )}
      >
        {shown.map((participant, index) => (
          <ParticipantPicture
            key={participant.id}
            participant={participant}
            size={size}
            className={mergeClassNames(
              "hover:scale-100",
              shown.length > 1 && "ring-(--under,var(--card)) ring-2",
              index > 0 && (size === "xs" ? "-ms-1" : "-ms-1.5"),
            )}
          />
        ))}
        {restCount > 0 && <span className="ms-1 font-semibold text-tiny">+{restCount}</span>}
      </PreviewCard.Trigger>
      <ParticipantsPreview
        title={title}
        count={participants.length}
        participants={participants}
        align="start"
      />
    </PreviewCard.Root>
  );
}
