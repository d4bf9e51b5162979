/*
 * Splits a message into its cards, the text around them and the attachments that no card shows,
 * and draws one such card within a conversation. The split is a plain function over the text and
 * attachments; the component supplies the host through context and hands the view its place and a
 * way to open pictures.
 */
import { type MediaItem, toMediaItem } from "@/entities/attachments/mediaItem";
import { type MessageCard as Card, getCachedMessageCard } from "@/entities/messages/cards";
import type { ThreadMessage } from "@/entities/messages/records";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { withoutCardPictures } from "./CardImageBlock";
import { CardHostProvider } from "./cardHost";
import { QloCardView } from "./QloCardView";
import { useThreadCardHost } from "./useThreadCardHost";

/** The cards of a message, and what of the message stands beside them. Null without any that can be read. */
export function findMessageCards({ text, attachments }: Pick<ThreadMessage, "text" | "attachments">) {
  const cards: Card[] = [];
  let visibleText = text;
  // Each turn reads one card and goes on with the text left after it, so a text with two cards
  // gives two entries. The loop ends only when the remaining text yields no card, so `visibleText`
  // must no longer hold the one just read.
  for (let found = getCachedMessageCard(text); found; found = getCachedMessageCard(visibleText)) {
    cards.push(found.card);
    visibleText = found.visibleText;
  }
  if (cards.length === 0) return null;
  // Each card takes its pictures out of what the cards before it have left.
  return { cards, visibleText, otherAttachments: cards.reduce(withoutCardPictures, attachments) };
}

interface MessageCardProps {
  card: Card;
  message: ThreadMessage;
  thread: { id: string; teamId?: string };
  onOpenPreview?: (media: MediaItem[], index: number) => void;
}

/** In the conversation on screen, which takes the answers. */
export function MessageCard({ card, message, thread, onOpenPreview }: MessageCardProps) {
  // The view is memoized, so this callback and `place` below have to keep their identity between
  // renders, or each render here would draw the card again.
  const openPicture = useStableCallback((picture: ThreadMessage["attachments"][number]) => {
    const item = toMediaItem(picture);
    // The preview gets a list of just this picture, hence index 0. An attachment that gives no
    // media item opens nothing.
    if (item) onOpenPreview?.([item], 0);
  });
  return (
    <CardHostProvider value={useThreadCardHost()}>
      <QloCardView
        card={card}
        message={message}
        place={useSame({ teamId: thread.teamId, threadId: thread.id })}
        openPicture={openPicture}
      />
    </CardHostProvider>
  );
}
