import type { Query, QueryCache } from "@tanstack/react-query";
import { isTransientError } from "../session/errors";
import { queryKindOf } from "./queryKinds";

/** For queries whose data comes from installed apps or bridges: their failures say nothing about the service. */
export const EXTERNAL_SOURCE_META = { externalSource: true } as const;

const DEGRADED_FROM = 2;

const failing = new Set<string>();
const listeners = new Set<() => void>();
let isDegraded = false;

export function isConnectionDegraded(): boolean {
  return isDegraded;
}

export function subscribeConnectionDegraded(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Two visible queries that fail at once mean that the service is in trouble, not one screen. */
export function trackDegradedConnection(cache: QueryCache): () => void {
  return cache.subscribe((event) => {
    const { query } = event;
    if (event.type === "removed" || (event.type === "observerRemoved" && query.getObserversCount() === 0)) {
      failing.delete(query.queryHash);
    } else if (event.type === "updated" && isTracked(query)) {
      const { action } = event;
      if (action.type === "failed" || action.type === "error") {
        if (isTransientError(action.error)) failing.add(query.queryHash);
      } else if (action.type === "success") {
        if (isDegraded) failing.clear();
        else failing.delete(query.queryHash);
      }
    }
    update();
  });
}

/** A file that can't be loaded may be broken itself. */
function isTracked(query: Query): boolean {
  const isOfService = query.meta?.externalSource !== true && !queryKindOf(query.queryKey).isFile;
  return query.getObserversCount() > 0 && isOfService;
}

function update(): void {
  const next = failing.size >= DEGRADED_FROM;
  if (next === isDegraded) return;
  isDegraded = next;
  for (const listener of listeners) listener();
}
