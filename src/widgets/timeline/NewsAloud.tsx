import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { MessageSpot } from "@/entities/message-pages/merge";
import { attachmentSummaryText } from "@/entities/messages/preview";
import type { ThreadMessage } from "@/entities/messages/records";
import { messagePreviewLine } from "@/entities/team-overview/messagePreview";
import type { MessageRendererProps } from "./rendererProps";
import { isLater, isOthers, laterOf } from "./unreadStart";

/** Screen readers ask for new words a while after they have come. */
const KEPT_MS = 3000;

interface NewsAloudProps {
  messages: readonly ThreadMessage[];
  shared: MessageRendererProps;
  /** What comes before that was only missed. */
  isCurrent: boolean;
  /** What comes to the end comes into view. */
  isFollowed: boolean;
}

/**
 * Has screen readers tell what others write. Left to the rows, they would tell each part of them by itself, and in any
 * order; so they get one text at a time, and what comes meanwhile makes up the next.
 */
export default function NewsAloud({ messages, shared, isCurrent, isFollowed }: NewsAloudProps) {
  const [said, say] = useState<readonly ThreadMessage[]>([]);
  const [waiting, setWaiting] = useState<readonly ThreadMessage[]>([]);
  if (said.length === 0 && waiting.length > 0) {
    say(waiting);
    setWaiting([]);
  }
  useEffect(() => {
    if (said.length === 0) return;
    const timer = setTimeout(() => say([]), KEPT_MS);
    return () => clearTimeout(timer);
  }, [said]);

  const heard = useRef<MessageSpot | null>(undefined);
  const hear = useEffectEvent((messages: readonly ThreadMessage[], isCurrent: boolean) => {
    const before = heard.current;
    if (before === undefined && !isCurrent) return;
    const others = messages.filter((message) => isOthers(message, shared.currentUserId));
    heard.current = laterOf(others.at(-1) ?? null, before ?? null);
    if (before === undefined || !isFollowed) return;
    const news = others.filter(
      (message) => isLater(message, before) && !shared.around.findObjection(message),
    );
    if (news.length > 0) setWaiting((waiting) => [...waiting, ...news]);
  });
  useEffect(() => hear(messages, isCurrent), [messages, isCurrent]);

  return (
    <div aria-live="polite" className="sr-only select-none">
      {said[0] && (
        <p key={said[0].id}>{said.map((message) => lineOf(message, shared.mentionLookup)).join(". ")}</p>
      )}
    </div>
  );
}

/** "Анна: Договор готов. Файл" */
function lineOf(message: ThreadMessage, resolveName: MessageRendererProps["mentionLookup"]): string {
  const line = messagePreviewLine(message, { withoutText: "", resolveName });
  const files = message.text && attachmentSummaryText(message.attachments);
  return files ? `${line}. ${files}` : line;
}
