import { hashKey, type QueryClient, type QueryKey } from "@tanstack/react-query";
import { diagnosticsLog } from "../diagnostics/breadcrumbs";
import { cancelThrottledInvalidations } from "./throttledInvalidation";

const WINDOW_MS = 1200;

interface Request {
  client: QueryClient;
  queryKey: QueryKey;
  waiters: (() => void)[];
}

const clientNumbers = new WeakMap<QueryClient, number>();
let clientCount = 0;

const requests = new Map<string, Request>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Collects what is asked for during a moment; the promise settles when the refetch is over, however it went. */
export function invalidateWindowed(client: QueryClient, queryKey: QueryKey): Promise<void> {
  const signature = hashKey(queryKey);
  const key = `${numberOf(client)}|${signature}`;
  cancelThrottledInvalidations({ signature });
  timer ??= setTimeout(closeWindow, WINDOW_MS);
  return new Promise((resolve) => {
    const request = requests.get(key);
    if (request) request.waiters.push(resolve);
    else requests.set(key, { client, queryKey, waiters: [resolve] });
  });
}

export function cancelWindowedInvalidations({
  signatureContains,
}: {
  signatureContains?: string;
} = {}): void {
  for (const [key, { waiters }] of requests) {
    if (signatureContains !== undefined && !key.includes(signatureContains)) continue;
    requests.delete(key);
    diagnosticsLog.realtime("resync.window_cancelled", { sig: key, resolvers: waiters.length });
    for (const release of waiters) release();
  }
  if (requests.size > 0) return;
  clearTimeout(timer);
  timer = undefined;
}

function closeWindow(): void {
  const ready = [...requests.values()];
  requests.clear();
  timer = undefined;
  for (const { client, queryKey, waiters } of ready) {
    const release = () => {
      for (const waiter of waiters) waiter();
    };
    client.invalidateQueries({ queryKey }).then(release, release);
  }
}

function numberOf(client: QueryClient): number {
  const known = clientNumbers.get(client);
  if (known) return known;
  clientCount += 1;
  clientNumbers.set(client, clientCount);
  return clientCount;
}
