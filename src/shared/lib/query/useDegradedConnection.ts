import { useQueryClient } from "@tanstack/react-query";
import { useCallback, useSyncExternalStore } from "react";
import { useDelayedFlag } from "../react/useDelayedFlag";
import { isConnectionDegraded, subscribeConnectionDegraded } from "./degradedConnection";

const DEGRADED_NOTICE_DELAY_MS = 3000;

/** True once the service has been in trouble for a while; a short stumble stays unseen. */
export function useDegradedConnectionNotice(): boolean {
  const isDegraded = useSyncExternalStore(subscribeConnectionDegraded, isConnectionDegraded, () => false);
  return useDelayedFlag(isDegraded, DEGRADED_NOTICE_DELAY_MS);
}

export function useRetryFailedQueries(): () => void {
  const client = useQueryClient();
  return useCallback(
    () => void client.invalidateQueries({ predicate: (query) => query.state.status === "error" }),
    [client],
  );
}
