/*
 * Gives components the bridges and dialogs of the active workspace from two sources: the overview
 * snapshot, and queries that ask for one bridge or its dialogs. Query keys are built from the
 * bridge id alone. Each dialog list that is fetched also goes to `tellDialogs`, so the counts
 * learn of it whichever hook asked.
 */
import { queryOptions, type UseQueryResult, useQueries, useQuery } from "@tanstack/react-query";
import { useTeamOverview, useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type {
  OverviewBridge,
  OverviewBridgeThread,
  TeamOverviewSnapshot,
} from "@/entities/team-overview/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { EXTERNAL_SOURCE_META } from "@/shared/lib/query/degradedConnection";
import { getBridge, listBridgeDialogs } from "./api";
import { bridgeCache } from "./cache";
import { tellDialogs } from "./dialogCounts";
import type { Bridge, BridgeDialog } from "./records";

interface Enabled {
  enabled?: boolean;
}

/**
 * One shared array, because a new one at each render would look like a change to effects and memos
 * that depend on it.
 */
const NO_BRIDGES: OverviewBridge[] = [];
const bridgesOf = ({ bridges }: TeamOverviewSnapshot) => bridges;
const builderIdOf = ({ builder }: TeamOverviewSnapshot) => builder?.id ?? null;

/** The bridges of the workspace, as all lists know them. */
export const useTeamBridgeList = (): OverviewBridge[] =>
  useTeamOverviewSelect(useActiveWorkspaceId(), bridgesOf).data ?? NO_BRIDGES;

/** The bridge in whose dialogs apps are built. */
const useBuilderBridgeId = (): string | null =>
  useTeamOverviewSelect(useActiveWorkspaceId(), builderIdOf).data ?? null;

export function useIsBuilderBridge(bridgeId: string | null | undefined): boolean {
  const builderId = useBuilderBridgeId();
  // Only the given id is lowercased, so "AB1" matches a builder id of "ab1". Until the overview is
  // there, or if it names no builder, the answer is false.
  return builderId !== null && bridgeId?.toLowerCase() === builderId;
}

/** A dialog's row among the viewer's chats, if it has one. It is known though the bridge doesn't answer. */
export const useKeptDialog = (bridgeId: string, dialogId: string): OverviewBridgeThread | undefined =>
  useTeamOverview(useActiveWorkspaceId()).data?.bridgeThreads?.find(
    (thread) => thread.bridgeId === bridgeId && thread.externalThreadId === dialogId,
  );

export function useBridge(
  bridgeId: string | null | undefined,
  { enabled = true }: Enabled = {},
): UseQueryResult<Bridge> {
  // Hooks must run even without ids, so empty strings fill in, and `enabled` keeps the query from
  // asking with them.
  const teamId = useActiveWorkspaceId() ?? "";
  const id = bridgeId ?? "";
  return useQuery({
    queryKey: bridgeCache.keys.bridge(id),
    queryFn: ({ signal }) => getBridge(teamId, id, { signal }),
    enabled: enabled && Boolean(id && teamId),
  });
}

const dialogsQuery = (teamId: string, bridgeId: string) =>
  queryOptions({
    queryKey: bridgeCache.keys.topics(bridgeId),
    async queryFn({ signal }) {
      // Taken before the request, as the list may lack whatever happens while it is under way.
      // Asked at 1000 and answered at 1400, it is told as of 1000, so a change at 1200 doesn't
      // pass for one it includes.
      const askedAt = Date.now();
      const dialogs = await listBridgeDialogs(teamId, bridgeId, { signal });
      tellDialogs(teamId, bridgeId, dialogs, askedAt);
      return dialogs;
    },
    meta: EXTERNAL_SOURCE_META,
  });

export function useBridgeDialogs(
  bridgeId: string | null | undefined,
  { enabled = true }: Enabled = {},
): UseQueryResult<BridgeDialog[]> {
  const teamId = useActiveWorkspaceId() ?? "";
  const id = bridgeId ?? "";
  return useQuery({ ...dialogsQuery(teamId, id), enabled: enabled && Boolean(id && teamId) });
}

/**
 * Defined outside the hook so that `combine` keeps its identity between renders. The result
 * follows the order of `bridgeIds`, with undefined where nothing is loaded yet.
 */
const dataOf = (results: UseQueryResult<BridgeDialog[]>[]) => results.map(({ data }) => data);

/** The dialogs of each bridge. Only those of which this device knows nothing yet are asked for. */
export const useDialogsOfBridges = (
  teamId: string | null,
  bridgeIds: readonly string[],
  { enabled = true }: Enabled = {},
) =>
  useQueries({
    queries: bridgeIds.map((id) => ({
      ...dialogsQuery(teamId ?? "", id),
      enabled: enabled && teamId !== null,
      staleTime: Number.POSITIVE_INFINITY,
    })),
    combine: dataOf,
  });
