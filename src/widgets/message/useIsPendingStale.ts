import { useEffect, useState } from "react";
import type { ThreadMessageView } from "@/features/conversation/messageView";

const STALE_AFTER_MS = 10_000;

/** True once a message has been on its way for long. */
export function useIsPendingStale({ status, createdAt }: ThreadMessageView): boolean {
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
