/*
 * Draws one participant as a picture, or as a badge if he joined by telephone, and lists
 * participants as rows of picture and name. The stack draws with the same `ParticipantPicture`, so
 * a phone caller looks alike in both places.
 */
import { Phone } from "lucide-react";
import { mergeClassNames } from "../mergeClassNames";
import { Avatar } from "./Avatar";

/**
 * The badge knows just these two; a third value would be drawn at the "sm" measures until both of
 * its conditions are extended.
 */
export type PictureSize = "xs" | "sm";

export interface ShownParticipant {
  /**
   * Serves as the React key in the list and in the stack, so it must be unique among participants
   * shown together.
   */
  id: string;
  name: string;
  avatarUrl?: string | null;
  /** Joined by telephone, so there is no picture to show. */
  isPhone?: boolean;
}

/**
 * The icon is hidden from screen readers and there is no label, so the name has to come from the
 * text or label around it.
 */
function PhoneParticipantBadge({ size, className }: { size: PictureSize; className?: string }) {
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

export function ParticipantPicture({
  participant,
  size,
  className,
}: {
  participant: ShownParticipant;
  size: PictureSize;
  className?: string;
}) {
  return participant.isPhone ? (
    <PhoneParticipantBadge size={size} className={className} />
  ) : (
    <Avatar name={participant.name} src={participant.avatarUrl} size={size} className={className} />
  );
}

/** People one under the other, as the cards over stacks and counts list them. */
export function ParticipantList({ participants }: { participants: readonly ShownParticipant[] }) {
  return (
    <ul>
      {participants.map((participant) => (
        <li key={participant.id} className="flex h-8 items-center gap-2 px-1.5 font-medium text-ui">
          <ParticipantPicture participant={participant} size="xs" />
          <span className="truncate">{participant.name}</span>
        </li>
      ))}
    </ul>
  );
}
