import { PreviewCard } from "@base-ui/react/preview-card";
import { Phone } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { Avatar } from "./Avatar";

type StackSize = "xs" | "sm";

interface StackParticipant {
  id: string;
  name: string;
  avatarUrl?: string | null;
  /** Joined by telephone, so there is no picture to show. */
  isPhone?: boolean;
}

function PhoneParticipantBadge({ size, className }: { size: StackSize; className?: string }) {
  return (
    <span
      className={mergeClassNames(
        "inline-flex shrink-0 items-center justify-center rounded-full bg-muted-foreground text-background",
        size === "xs" ? "size-5" : "size-7",
        className,
      )}
    >
      <Phone aria-hidden className={size === "xs" ? "size-2.5" : "size-3.5"} />
    </span>
  );
}

function ParticipantPicture({
  participant,
  size,
  className,
}: {
  participant: StackParticipant;
  size: StackSize;
  className?: string;
}) {
  return participant.isPhone ? (
    <PhoneParticipantBadge size={size} className={className} />
  ) : (
    <Avatar name={participant.name} src={participant.avatarUrl} size={size} className={className} />
  );
}

interface ParticipantAvatarStackProps {
  participants: StackParticipant[];
  maxVisible?: number;
  label?: string;
  size?: StackSize;
  className?: string;
  "data-testid"?: string;
}

export function ParticipantAvatarStack({
  participants,
  maxVisible = 3,
  label,
  size = "sm",
  className,
  "data-testid": testId,
}: ParticipantAvatarStackProps) {
  const { t } = useI18n();
  if (participants.length === 0) return null;

  const title = label ?? t("Участники");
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
        data-testid={testId}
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
      <PreviewCard.Portal>
        <PreviewCard.Positioner side="top" align="start" sideOffset={8} className="z-popover">
          <PreviewCard.Popup className="popup-motion max-h-[70vh] min-w-44 max-w-72 overflow-y-auto rounded-xl border border-border bg-popover p-1.5 text-popover-foreground shadow-popover">
            <p className="px-1.5 py-1 text-muted-foreground text-xs">
              {title} · {participants.length}
            </p>
            <ul>
              {participants.map((participant) => (
                <li key={participant.id} className="flex h-8 items-center gap-2 px-1.5 font-medium text-ui">
                  <ParticipantPicture participant={participant} size="xs" />
                  <span className="truncate">{participant.name}</span>
                </li>
              ))}
            </ul>
          </PreviewCard.Popup>
        </PreviewCard.Positioner>
      </PreviewCard.Portal>
    </PreviewCard.Root>
  );
}
