/*
 * Shows one message cut short and lets it grow on a timer, while the other messages pass through
 * as they are.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { prefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";

/**
 * At most 220 steps of 22 ms: even the longest text is whole after about 4.8 seconds.
 */
const STEP_MS = 22;
const STEPS = 220;

/** Lets the words of an answer appear one after the other. */
export function useReveal(messages: ThreadMessage[]): {
  list: ThreadMessage[];
  reveal: (message: ThreadMessage) => void;
} {
  const [written, setWritten] = useState<{ id: string; length: number } | null>(null);
  const timer = useRef<ReturnType<typeof setInterval>>(undefined);
  useEffect(() => () => clearInterval(timer.current), []);

  const reveal = useStableCallback(({ id, text }: ThreadMessage) => {
    if (!text || prefersReducedMotion()) return;
    // Rounded up, so that a short text still grows by one character: 500 characters give steps of
    // 3.
    const step = Math.ceil(text.length / STEPS);
    const begunAt = Date.now();
    setWritten({ id, length: step });
    clearInterval(timer.current);
    timer.current = setInterval(() => {
      // Counted from the clock and not from the ticks, so that a delayed timer catches up.
      const length = step * Math.ceil((Date.now() - begunAt) / STEP_MS);
      if (length >= text.length) clearInterval(timer.current);
      // Null hands the list back untouched, with the full text.
      setWritten(length < text.length ? { id, length } : null);
    }, STEP_MS);
  });

  const list = useMemo(
    () =>
      written
        ? messages.map((message) =>
            message.id === written.id ? { ...message, text: message.text.slice(0, written.length) } : message,
          )
        : messages,
    [messages, written],
  );
  return { list, reveal };
}
