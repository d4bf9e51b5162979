import { useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { isConnectionDegraded, subscribeConnectionDegraded } from "./degradedConnection";

const DEGRADED_NOTICE_DELAY_MS = 3000;

/** True once the service has been in trouble for a while; a short stumble stays unseen. */
export function useDegradedConnectionNotice(): boolean {
  const isDegraded = useSyncExternalStore(subscribeConnectionDegraded, isConnectionDegraded, () => false);
  const [isDue, setDue] = useState(false);
  useEffect(() => {
    if (!isDegraded) return;
    const timer = setTimeout(() => setDue(true), DEGRADED_NOTICE_DELAY_MS);
    return () => {
      clearTimeout(timer);
      setDue(false);
    };
  }, [isDegraded]);
  return isDegraded && isDue;
}

export function useRetryFailedQueries(): () => void {
  const client = useQueryClient();
  return useCallback(
    () => void client.invalidateQueries({ predicate: (query) => query.state.status === "error" }),
    [client],
  );
}
