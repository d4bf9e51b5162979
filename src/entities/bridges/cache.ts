import type { QueryClient } from "@tanstack/react-query";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import { patchQueryData, readQueryData } from "@/shared/lib/query/cacheAccess";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import type { Bridge, BridgeStop } from "./records";

const keys = {
  bridge: (bridgeId: string) => ["bridge", bridgeId],
  topics: (bridgeId: string) => ["bridge-topics", bridgeId],
  /** The thread that mirrors a dialog. */
  dialogThread: (bridgeId: string, dialogId: string) => ["bridge-topic-thread", bridgeId, dialogId],
};

const patchBridge = (client: QueryClient, bridgeId: string, fields: Partial<Bridge>) =>
  patchQueryData<Bridge>(client, keys.bridge(bridgeId), (bridge) => bridge && { ...bridge, ...fields });

/** A dialog that is gone doesn't stand among the viewer's chats either. `dialogKey`: see `outsideDialogKey`. */
export function forgetKeptDialog(client: QueryClient, teamId: string, dialogKey: string): void {
  const team = { teamId };
  teamOverviewCache.applyEvent(client, team, () =>
    teamOverviewCache.removeBridgeThreadRow(
      client,
      team,
      ({ bridgeId, externalThreadId }) =>
        externalThreadId !== null && outsideDialogKey(bridgeId, externalThreadId) === dialogKey,
    ),
  );
}

/** Bridges and the lists of their dialogs. */
export const bridgeCache = {
  keys,

  refetchBridgeNow: (client: QueryClient, bridgeId: string) =>
    client.invalidateQueries({ queryKey: keys.bridge(bridgeId) }),
  refetchDialogsNow: (client: QueryClient, bridgeId: string) =>
    client.invalidateQueries({ queryKey: keys.topics(bridgeId) }),

  setBridge: (client: QueryClient, bridge: Bridge) =>
    patchQueryData<Bridge>(client, keys.bridge(bridge.id), (known) => ({ ...known, ...bridge })),
  removeBridge(client: QueryClient, bridgeId: string): void {
    client.removeQueries({ queryKey: keys.bridge(bridgeId) });
    client.removeQueries({ queryKey: keys.topics(bridgeId) });
  },
  setInstallationState(client: QueryClient, bridgeId: string, installation: BridgeStop): void {
    const queryKey = keys.bridge(bridgeId);
    const known = readQueryData<Bridge>(client, queryKey)?.installation;
    patchBridge(client, bridgeId, { installation });
    // A refusal may come later than the news that the app runs again, and so may an answer that is on its way.
    if (known && known.isStopped !== installation.isStopped) refetchSoon(client, queryKey);
  },
  setMutedUntil: (client: QueryClient, bridgeId: string, mutedUntil: number | null) =>
    patchBridge(client, bridgeId, { mutedUntil }),
};
