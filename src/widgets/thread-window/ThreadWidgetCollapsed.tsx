import { useRef, useState } from "react";
import { isDigitalUserActionMessage } from "@/entities/messages/cardBlocks";
import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { useThreadData } from "@/features/conversation/threadData";
import { useDraggablePosition } from "@/shared/ui/floating-panel/useDraggablePosition";
import { ThreadWidgetBubble } from "./ThreadWidgetBubble";

const PILL = { width: 280, height: 56 };

/** The folded window, in its lower right corner. Counts what others have written since. */
export function ThreadWidgetCollapsed({ onClose }: { onClose: () => void }) {
  const { position, size, setPosition, setCompact } = useThreadSurfaceStore();
  const title = useThreadData(({ about }) => about.name);
  const viewerId = useThreadData(({ messages }) => messages.viewerId);
  const messages = useThreadData(({ messages }) => messages.list);
  const [lastSeenId] = useState(() => messages.at(-1)?.id);
  const seen = messages.findIndex(({ id }) => id === lastSeenId);
  const since = lastSeenId && seen < 0 ? [] : messages.slice(seen + 1);
  const unreadCount = since.filter(
    ({ authorId, type, text }) => authorId !== viewerId && !isDigitalUserActionMessage(type, text),
  ).length;

  const container = useRef<HTMLDivElement>(null);
  const aside = { x: size.width - PILL.width, y: size.height - PILL.height };
  const { dragHandleProps } = useDraggablePosition({
    elementRef: container,
    initialPosition: { x: position.x + aside.x, y: position.y + aside.y },
    onCommit: ({ x, y }) => setPosition({ x: x - aside.x, y: y - aside.y }),
    snapThreshold: 80,
    snapMargin: 24,
  });
  return (
    <ThreadWidgetBubble
      containerRef={container}
      title={title}
      unreadCount={unreadCount}
      onClose={onClose}
      onPointerDown={dragHandleProps.onPointerDown}
      onExpand={() => setCompact(false)}
    />
  );
}
