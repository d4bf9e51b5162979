import type { Query } from "@tanstack/react-query";
import { isAbortError } from "../async/abort";
import { authDebugLog, errorName } from "../diagnostics/authJournal";
import { telemetry } from "../diagnostics/telemetry";
import { ApiError } from "../http/ApiError";
import { handleAuthExpired } from "../session/authExpired";
import {
  isAccessDeniedError,
  isAuthExpiredError,
  isTransientError,
  isUserBlockedError,
} from "../session/errors";
import { transientErrorRefetchInterval } from "../session/queryPolicies";
import { queryKindOf } from "./queryKinds";

const REPORT_EVERY_MS = 60_000;
const MAX_REPORTS = 200;

const lastReports = new Map<string, number>();

/** The object is gone or no longer the viewer's: his screen says so, nobody needs a report. */
export function isAccessLostError(error: unknown): boolean {
  if (isAccessDeniedError(error)) return true;
  return (
    error instanceof ApiError &&
    (error.status === 404 || error.status === 410) &&
    error.errorCode !== "ROUTE_NOT_FOUND"
  );
}

/** What happens to a failure that reached the query cache. `clearCache` is the cache's own. */
export function handleGlobalQueryError(
  error: unknown,
  { suppressAccessLost, clearCache }: { suppressAccessLost: boolean; clearCache: () => void },
): void {
  if (isAuthExpiredError(error)) {
    authDebugLog("HANDLE_AUTH_EXPIRED_TRIGGER", { source: "query-client", errorName: errorName(error) });
    clearCache();
    void handleAuthExpired("query-client");
    return;
  }
  // A blocked account has a screen of its own.
  if (isAbortError(error) || isUserBlockedError(error)) return;
  const api = error instanceof ApiError ? error : null;
  if (suppressAccessLost && isAccessLostError(error)) {
    telemetry.addBreadcrumb({
      category: "query",
      message: "access-lost query error suppressed",
      level: "info",
      data: api ? { status: api.status, url: api.url } : undefined,
    });
    return;
  }
  if (suppressAccessLost && isTransientError(error)) {
    telemetry.addBreadcrumb({
      category: "query",
      message: "transient query error",
      level: "warning",
      data: { status: api?.status ?? null, errorCode: api?.errorCode ?? null },
    });
    if (!claimReport(`${api?.status ?? "none"}:${api?.errorCode ?? "none"}:${location.pathname}`)) return;
  }
  telemetry.withScope((scope) => {
    scope.setTag("layer", "query-cache");
    telemetry.captureException(error);
  });
}

/** One report a minute for each kind of passing failure on each page. */
function claimReport(key: string): boolean {
  const now = Date.now();
  for (const [known, at] of lastReports) if (now - at > REPORT_EVERY_MS) lastReports.delete(known);
  if (lastReports.has(key)) return false;
  if (lastReports.size >= MAX_REPORTS) lastReports.clear();
  lastReports.set(key, now);
  return true;
}

const SPREAD_MS = 10_000;

/**
 * What failed while the service was away comes by itself once it is back, as long as somebody looks at it. Each query has
 * a delay of its own, or all would ask at once. A further page is for whoever scrolls to it, and a file may be broken.
 */
export function failedRefetchInterval({ queryKey, queryHash, state }: Query): number | false {
  const interval = transientErrorRefetchInterval({ state });
  if (!interval || state.fetchMeta?.fetchMore || queryKindOf(queryKey).isFile) return false;
  let delay = 0;
  for (let at = 0; at < queryHash.length; at++) delay = (delay * 31 + queryHash.charCodeAt(at)) % SPREAD_MS;
  return interval + delay;
}
