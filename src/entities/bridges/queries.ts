import { type UseQueryResult, useQueries } from "@tanstack/react-query";
import { useCallback } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { OverviewBridge, TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { EXTERNAL_SOURCE_META } from "@/shared/lib/query/degradedConnection";
import { staleTimeOf, useTypedQuery } from "@/shared/lib/query/useTypedQuery";
import { getBridge, listBridgeDialogs } from "./api";
import { bridgeCache } from "./cache";
import type { Bridge, BridgeDialog } from "./records";
import { type BridgeTopicsSummary, summarizeBridgeTopics } from "./summaries";

interface Enabled {
  enabled?: boolean;
}

const NO_BRIDGES: OverviewBridge[] = [];
const bridgesOf = ({ bridges }: TeamOverviewSnapshot) => bridges;
const builderIdOf = ({ builder }: TeamOverviewSnapshot) => builder?.id ?? null;

/** The bridges of the workspace, as all lists know them. */
export const useTeamBridgeList = (): OverviewBridge[] =>
  useTeamOverviewSelect(useActiveWorkspaceId(), bridgesOf).data ?? NO_BRIDGES;

/** The bridge in whose dialogs apps are built. */
export const useBuilderBridgeId = (): string | null =>
  useTeamOverviewSelect(useActiveWorkspaceId(), builderIdOf).data ?? null;

export function useIsBuilderBridge(bridgeId: string | null | undefined): boolean {
  const builderId = useBuilderBridgeId();
  return builderId !== null && bridgeId?.toLowerCase() === builderId;
}

export function useBridge(
  bridgeId: string | null | undefined,
  { enabled = true }: Enabled = {},
): UseQueryResult<Bridge> {
  const teamId = useActiveWorkspaceId() ?? "";
  const id = bridgeId ?? "";
  return useTypedQuery("bridge", {
    queryKey: bridgeCache.keys.bridge(id),
    queryFn: ({ signal }) => getBridge(teamId, id, { signal }),
    enabled: enabled && Boolean(id && teamId),
  });
}

const topicsQuery = (teamId: string, bridgeId: string) => ({
  queryKey: bridgeCache.keys.topics(bridgeId),
  queryFn: ({ signal }: { signal: AbortSignal }) => listBridgeDialogs(teamId, bridgeId, { signal }),
  enabled: Boolean(bridgeId && teamId),
  meta: EXTERNAL_SOURCE_META,
});

/** Its dialogs. */
export function useBridgeTopics(
  bridgeId: string | null | undefined,
  { enabled = true }: Enabled = {},
): UseQueryResult<BridgeDialog[]> {
  const query = topicsQuery(useActiveWorkspaceId() ?? "", bridgeId ?? "");
  return useTypedQuery("bridge-topics", { ...query, enabled: enabled && query.enabled });
}

/** What lists show of whole bridges, by their ids. */
export function useBridgeTopicSummaries(
  bridgeIds: readonly string[],
): ReadonlyMap<string, BridgeTopicsSummary> {
  const teamId = useActiveWorkspaceId() ?? "";
  const staleTime = staleTimeOf("bridge-topics");
  return useQueries({
    queries: bridgeIds.map((id) => ({
      ...topicsQuery(teamId, id),
      staleTime,
      select: summarizeBridgeTopics,
    })),
    combine: useCallback(
      (results: UseQueryResult<BridgeTopicsSummary>[]) =>
        new Map(bridgeIds.map((id, index) => [id, results[index]?.data ?? summarizeBridgeTopics([])])),
      [bridgeIds],
    ),
  });
}
