/*
 * Wraps the bridge requests of `./api` in mutation hooks that bring the client's state into line
 * with the answers. In each hook `run` sends the request, and `apply`, where there is one, gets
 * the answer together with the variables and writes it to a cache or store, or has the data
 * fetched again. The two hooks for reading also set unread counts to zero through `expect`, which
 * has no answer to go by, and fetch the true counts through `recover`. Hooks bound to a bridge
 * turn a missing id into an empty string, so callers must have a bridge before they mutate.
 */
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { tellBridge, tellBridgeDialog } from "@/entities/team-overview/counts";
import { type Reactions, type TeamPlace, useTeamMutation } from "@/entities/teams/useTeamMutation";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import {
  type BridgePatch,
  cancelBridgeDialog,
  createBridgeDialog,
  deleteBridgeDialog,
  linkBridgeDialog,
  markBridgeDialogRead,
  markBridgeRead,
  patchBridge,
  pressBridgeButton,
  setBridgeAvatar,
} from "./api";
import { bridgeCache, forgetKeptDialog } from "./cache";
import { useBridgeCallStore } from "./callStore";
import { type Bridge, type BridgeDialog, hasMemberOperations } from "./records";

type Id = string | null | undefined;

// --- dialogs ---

/** By its title. */
export const useCreateBridgeDialog = (bridgeId: Id, reactions: Reactions<string> = {}) =>
  useTeamMutation({
    ...reactions,
    run({ client, teamId }, title: string) {
      // Read when the title is sent, not at render, so it is the list cached at that moment. Null
      // means that no list is cached, which differs from an empty list.
      const known = readQueryData<BridgeDialog[]>(client, bridgeCache.keys.topics(bridgeId ?? ""));
      return createBridgeDialog(teamId, bridgeId ?? "", title, known ?? null);
    },
    // Not awaited: the mutation doesn't wait for the new list.
    apply: ({ client }) => void bridgeCache.refetchDialogsNow(client, bridgeId ?? ""),
  });

export const useDeleteBridgeDialog = (bridgeId: Id, reactions: Reactions<string> = {}) =>
  useTeamMutation({
    ...reactions,
    run: ({ teamId }, dialogId: string) => deleteBridgeDialog(teamId, bridgeId ?? "", dialogId),
    apply({ client, teamId }, _, dialogId) {
      // The kept dialog goes by a key made of both ids, since a dialog's id alone doesn't name its
      // bridge.
      forgetKeptDialog(client, teamId, outsideDialogKey(bridgeId ?? "", dialogId));
      void bridgeCache.refetchDialogsNow(client, bridgeId ?? "");
    },
  });

export const useCancelBridgeDialog = (bridgeId: Id, reactions: Reactions<string, boolean> = {}) =>
  useTeamMutation({
    ...reactions,
    run: ({ teamId }, dialogId: string) => cancelBridgeDialog(teamId, bridgeId ?? "", dialogId),
  });

export const useLinkBridgeDialog = () =>
  useTeamMutation({
    // Both ids come with the call, so one instance of the hook serves dialogs of different
    // bridges.
    run: ({ teamId }, { bridgeId, dialogId }: { bridgeId: string; dialogId: string }) =>
      linkBridgeDialog(teamId, bridgeId, dialogId),
    apply: (_, { threadId }, { bridgeId, dialogId }) =>
      useBridgeCallStore.getState().rememberLinkedThread(bridgeId, dialogId, threadId),
  });

export const usePressBridgeButton = (bridgeId: Id) =>
  useTeamMutation({
    // `dialogId` is split off for the address; the rest, `buttonId` and `messageId`, is passed on
    // as the button.
    run: (
      { teamId },
      { dialogId, ...button }: { dialogId: string; buttonId: string; messageId: string | null },
    ) => pressBridgeButton(teamId, bridgeId ?? "", dialogId, button),
  });

// --- reading ---

interface ReadDialog {
  bridgeId: string;
  dialogId: string;
  messageId: string;
}

/**
 * Sets a total, not a difference: 0 from `expect` and then 2 from the answer leave 2.
 */
const setUnread = ({ teamId }: TeamPlace, { bridgeId, dialogId }: ReadDialog, unread: number) =>
  tellBridgeDialog({ teamId }, { bridgeId, dialogId }, { unread });

function refreshUnread({ client, teamId }: TeamPlace, bridgeId: string): void {
  void bridgeCache.refetchDialogsNow(client, bridgeId);
  teamOverviewCache.refetchSoon(client, { teamId });
}

export const useMarkBridgeDialogRead = () =>
  useTeamMutation({
    expect: (place, dialog: ReadDialog) => setUnread(place, dialog, 0),
    run: ({ teamId }, { bridgeId, dialogId, messageId }) =>
      markBridgeDialogRead(teamId, bridgeId, dialogId, messageId),
    apply(place, unread, dialog) {
      // Null brings no count, so the zero from `expect` stays. An answer of 0 is still written,
      // hence the test against null.
      if (unread !== null) setUnread(place, dialog, unread);
    },
    recover: (place, { bridgeId }) => refreshUnread(place, bridgeId),
  });

export const useMarkBridgeRead = () =>
  useTeamMutation({
    expect({ client, teamId }, bridgeId: string) {
      // Only cached dialogs can be set to zero one by one; with no list cached, just the bridge's
      // own count is set below.
      const dialogs = readQueryData<BridgeDialog[]>(client, bridgeCache.keys.topics(bridgeId)) ?? [];
      for (const { id } of dialogs) tellBridgeDialog({ teamId }, { bridgeId, dialogId: id }, { unread: 0 });
      tellBridge(client, { teamId }, bridgeId, { unread: 0 });
    },
    run: ({ teamId }, bridgeId) => markBridgeRead(teamId, bridgeId),
    recover: refreshUnread,
  });

// --- the bridge itself ---

export const usePatchBridge = (bridgeId: Id, reactions: Reactions<BridgePatch, Bridge> = {}) =>
  useTeamMutation({
    ...reactions,
    run: ({ teamId }, patch: BridgePatch) => patchBridge(teamId, bridgeId ?? "", patch),
    apply({ client, teamId }, bridge) {
      bridgeCache.setBridge(client, bridge);
      teamOverviewCache.refetchSoon(client, { teamId });
    },
  });

/** Null takes the picture away. */
export const useSetBridgeAvatar = (bridgeId: Id) =>
  useTeamMutation({
    run: ({ teamId }, file: File | null) => setBridgeAvatar(teamId, bridgeId ?? "", file),
    apply({ client, teamId }, bridge) {
      bridgeCache.setBridge(client, bridge);
      // Without the `avatarUrl` key the patch would carry undefined. A null does pass, as it tells
      // that the picture is gone.
      if (!hasMemberOperations(bridge)) return;
      const { id, avatarUrl } = bridge;
      teamOverviewCache.applyBridgePatch(client, { teamId }, id, { avatarUrl });
    },
  });
