import { PreviewCardContent } from "../PreviewCardContent";
import { ParticipantList, type ShownParticipant } from "./ParticipantList";

interface ParticipantsPreviewProps {
  title: string;
  /** Of all, where not everybody is named. */
  count: number;
  participants: readonly ShownParticipant[];
  align: "start" | "end";
}

/** Who takes part, over the trigger of the preview card around it. */
export function ParticipantsPreview({ title, count, participants, align }: ParticipantsPreviewProps) {
  return (
    <PreviewCardContent align={align} className="max-h-[min(var(--available-height),70vh)] pt-0">
      <p className="sticky top-0 z-sticky bg-popover px-1.5 pt-2.5 pb-1 text-muted-foreground text-xs">
        {title} · {count}
      </p>
      <ParticipantList participants={participants} />
    </PreviewCardContent>
  );
}
