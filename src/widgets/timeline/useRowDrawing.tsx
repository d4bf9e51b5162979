import { useCallback, useMemo } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { useSame } from "@/shared/lib/react/useSame";
import type { MessageRendererProps } from "./rendererProps";
import { TimelineRow } from "./TimelineRow";
import { isMessageLikeItem, type TimelineItem } from "./timelineItems";

interface DrawingInputs {
  shared: MessageRendererProps;
  messages: readonly ThreadMessage[];
  noteKey: string | undefined;
  highlightedMessageId: string | null;
  onJumpToMessage: ((messageId: string) => void) | undefined;
}

/** The same function for every message that comes, or all rows would be drawn anew. */
export function useRowDrawing({
  shared,
  messages,
  noteKey,
  highlightedMessageId,
  onJumpToMessage,
}: DrawingInputs) {
  const replied = useSame(useMemo(() => findReplied(messages), [messages]));
  return useCallback(
    (item: TimelineItem) => (
      <TimelineRow
        item={item}
        hasHistoryNote={item.key === noteKey}
        replyToMessage={item.type === "message" ? replied.get(item.message.replyToId ?? "") : undefined}
        isHighlighted={isMessageLikeItem(item) && item.message.id === highlightedMessageId}
        onJumpToMessage={onJumpToMessage}
        shared={shared}
      />
    ),
    [noteKey, replied, highlightedMessageId, onJumpToMessage, shared],
  );
}

/** The loaded messages that others answer, by id. */
function findReplied(messages: readonly ThreadMessage[]): ReadonlyMap<string, ThreadMessage> {
  const ids = new Set(messages.map(({ replyToId }) => replyToId));
  return new Map(messages.flatMap((message) => (ids.has(message.id) ? [[message.id, message]] : [])));
}
