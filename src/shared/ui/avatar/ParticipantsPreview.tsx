import { PreviewCard } from "@base-ui/react/preview-card";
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
    <PreviewCard.Portal>
      <PreviewCard.Positioner side="top" align={align} sideOffset={8} className="z-popover">
        <PreviewCard.Popup className="popup-motion max-h-[min(var(--available-height),70vh)] min-w-44 max-w-72 overflow-y-auto rounded-xl border border-border bg-popover px-1.5 pb-1.5 text-popover-foreground shadow-popover">
          <p className="sticky top-0 z-sticky bg-popover px-1.5 pt-2.5 pb-1 text-muted-foreground text-xs">
            {title} · {count}
          </p>
          <ParticipantList participants={participants} />
        </PreviewCard.Popup>
      </PreviewCard.Positioner>
    </PreviewCard.Portal>
  );
}
