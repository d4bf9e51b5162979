import { useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { useThreadState } from "@/features/conversation/threadContexts";

interface SkippedInputs {
  /** Some lie between the view and the end. */
  hasUnread: boolean;
  /** The oldest comes first. */
  findUnread: () => Promise<readonly string[]>;
}

/**
 * Who writes is led to the end of the conversation, and all before it counts as read. The mentions of him that lay
 * between are kept here until they come into view.
 */
export function useSkippedMentions({ hasUnread, findUnread }: SkippedInputs) {
  const [skipped, setSkipped] = useState<readonly string[]>([]);
  /** Nothing may be reported as read meanwhile: the service would no longer know which they are. */
  const [isSkipping, setSkipping] = useState(false);
  const inView = useRef<readonly string[]>([]);

  const skip = useEffectEvent(async () => {
    if (!hasUnread) return;
    setSkipping(true);
    const unread = await findUnread();
    setSkipped((now) => [...new Set([...now, ...unread])].filter((id) => !inView.current.includes(id)));
    setSkipping(false);
  });
  const { shouldScrollToBottom } = useThreadState();
  useLayoutEffect(() => {
    if (shouldScrollToBottom) void skip();
  }, [shouldScrollToBottom]);

  const noteInView = (ids: readonly string[]) => {
    inView.current = ids;
    if (skipped.some((id) => ids.includes(id))) setSkipped(skipped.filter((id) => !ids.includes(id)));
  };
  return { skipped, isSkipping, noteInView };
}
