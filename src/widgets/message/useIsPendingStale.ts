import { useEffect, useState } from "react";
import type { ThreadMessage } from "@/entities/messages/records";

const STALE_AFTER_MS = 10_000;

/** True once a message has been on its way for long. */
export function useIsPendingStale({ status, createdAt }: ThreadMessage): boolean {
  const isPending = status === "pending";
  const [isStale, setIsStale] = useState(false);
  useEffect(() => {
    if (!isPending) return;
    const timer = setTimeout(() => setIsStale(true), Math.max(0, createdAt + STALE_AFTER_MS - Date.now()));
    return () => {
      clearTimeout(timer);
      setIsStale(false);
    };
  }, [isPending, createdAt]);
  return isPending && isStale;
}
