import type { InvalidateQueryFilters, Query, QueryClient, QueryKey } from "@tanstack/react-query";
import { MESSAGES_FRESH_MS } from "./freshness";

const suppressed = new Set<string>();

/** While a conversation loads a page, a refetch of all its pages would throw that page away. */
export function setInvalidationSuppressed(scope: string, isOn: boolean): void {
  if (isOn) suppressed.add(scope);
  else suppressed.delete(scope);
}

export function isInvalidationSuppressed(scope: string): boolean {
  return suppressed.has(scope);
}

export function invalidateUnlessSuppressed({
  queryClient,
  queryKey,
  scope,
  reason,
  breadcrumb,
  refetchType,
}: {
  queryClient: QueryClient;
  queryKey: QueryKey;
  scope: string;
  reason: string;
  breadcrumb?: (outcome: "dropped" | "executed", reason: string) => void;
  refetchType?: InvalidateQueryFilters["refetchType"];
}): Promise<void> | undefined {
  const isDropped = suppressed.has(scope);
  breadcrumb?.(isDropped ? "dropped" : "executed", reason);
  return isDropped ? undefined : queryClient.invalidateQueries({ queryKey, refetchType });
}

export function shouldRefetchMessagesQuery(scope: string, query: Pick<Query, "state">): boolean {
  if (suppressed.has(scope)) return false;
  const { data, dataUpdatedAt, status } = query.state;
  if (!dataUpdatedAt) return data !== undefined || status === "error";
  return Date.now() - dataUpdatedAt > MESSAGES_FRESH_MS;
}
