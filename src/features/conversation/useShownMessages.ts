import { useState } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { hasSameContent } from "@/shared/lib/hasSameContent";
import { useSame } from "@/shared/lib/react/useSame";
import type { MemberId } from "@/shared/lib/wire/ids";

/**
 * The messages of one conversation as its screen draws them. Of who has read what others wrote it shows whether the
 * viewer has seen a mention, and how far he has read, perhaps on another device. So other readers alone change no
 * message here, and its row isn't drawn again.
 */
export function useShownMessages(
  messages: readonly ThreadMessage[],
  viewerId: MemberId | null,
): ThreadMessage[] {
  const [shown] = useState(() => new Map<string, ThreadMessage>());
  const isRead = ({ reads }: ThreadMessage) => reads.some(({ userId }) => userId === viewerId);
  const lastRead = messages.findLast(isRead);
  const showsReaders = ({ authorId, text }: ThreadMessage) => authorId === viewerId || text.includes("@");
  const list = messages.map((message) => {
    const known = shown.get(message.id);
    const isNewlyRead = message === lastRead && known && !isRead(known);
    if (known && !isNewlyRead && !showsReaders(message) && haveOnlyOtherReaders(known, message)) return known;
    shown.set(message.id, message);
    return message;
  });
  return useSame(list);
}

const haveOnlyOtherReaders = (message: ThreadMessage, other: ThreadMessage) =>
  message === other || hasSameContent({ ...message, reads: null }, { ...other, reads: null });
