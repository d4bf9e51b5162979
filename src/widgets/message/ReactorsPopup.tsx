import { PreviewCard } from "@base-ui/react/preview-card";
import { EmojiText } from "@/features/emoji/EmojiText";
import { ParticipantList } from "@/shared/ui/avatar/ParticipantList";
import { PreviewCardContent } from "@/shared/ui/PreviewCardContent";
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
      <PreviewCardContent
        anchor={popup.anchor}
        data-testid={`reaction-popup-${emoji}`}
        onPointerEnter={popup.keepOpen}
        onPointerLeave={popup.close}
      >
        <p className="px-1.5 py-1 text-muted-foreground text-xs">
          <EmojiText text={emoji} /> {people.length}
        </p>
        <ParticipantList participants={people} />
      </PreviewCardContent>
    </PreviewCard.Root>
  );
}
