import { PreviewCard } from "@base-ui/react/preview-card";
import { EmojiText } from "@/features/emoji/EmojiText";
import { ParticipantList } from "@/shared/ui/avatar/ParticipantList";
import type { HoverPopup } from "./useHoverPopup";

export interface Reactor {
  id: string;
  name: string;
  avatarUrl: string | null;
}

/** Who reacted with an emoji. */
export default function ReactorsPopup({
  popup,
  emoji,
  people,
}: {
  popup: HoverPopup;
  emoji: string;
  people: readonly Reactor[];
}) {
  return (
    <PreviewCard.Root open onOpenChange={(isOpen) => !isOpen && popup.closeNow()}>
      <PreviewCard.Portal>
        <PreviewCard.Positioner
          anchor={popup.anchor}
          side="top"
          align="start"
          sideOffset={8}
          className="z-popover"
        >
          <PreviewCard.Popup
            data-testid={`reaction-popup-${emoji}`}
            className="popup-motion max-h-[70vh] min-w-44 max-w-72 overflow-y-auto rounded-xl border border-border bg-popover p-1.5 text-popover-foreground shadow-popover"
            onPointerEnter={popup.keepOpen}
            onPointerLeave={popup.close}
          >
            <p className="px-1.5 py-1 text-muted-foreground text-xs">
              <EmojiText text={emoji} /> {people.length}
            </p>
            <ParticipantList participants={people} />
          </PreviewCard.Popup>
        </PreviewCard.Positioner>
      </PreviewCard.Portal>
    </PreviewCard.Root>
  );
}
