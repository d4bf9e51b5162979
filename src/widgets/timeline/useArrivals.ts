import { useLayoutEffect, useRef } from "react";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import { messageKey } from "./timelineItems";

const NONE: ReadonlySet<string> = new Set();

/**
 * The keys of the messages that have just come in at the end, until their rows are drawn. Older pages are none, nor
 * are rows that only come into view again.
 */
export function useArrivals(messages: readonly ThreadMessageView[]): {
  readonly current: ReadonlySet<string>;
} {
  const arrived = useRef(NONE);
  const lastKey = useRef<string>(undefined);
  // The list draws its new rows right after this.
  useLayoutEffect(() => {
    arrived.current = keysAfter(messages, lastKey.current);
    const last = messages.at(-1);
    lastKey.current = last && messageKey(last);
    if (arrived.current.size === 0) return;
    const frame = requestAnimationFrame(() => {
      arrived.current = NONE;
    });
    return () => cancelAnimationFrame(frame);
  }, [messages]);
  return arrived;
}

function keysAfter(messages: readonly ThreadMessageView[], key: string | undefined): ReadonlySet<string> {
  const index = key === undefined ? -1 : messages.findLastIndex((message) => messageKey(message) === key);
  return index < 0 || index === messages.length - 1
    ? NONE
    : new Set(messages.slice(index + 1).map(messageKey));
}
