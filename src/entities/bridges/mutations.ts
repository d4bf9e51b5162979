import { type QueryClient, type UseMutationResult, useMutation, useQueryClient } from "@tanstack/react-query";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useTeamsStore } from "@/entities/teams/store";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import {
  addBridgeMembers,
  type BridgePatch,
  cancelBridgeDialog,
  createBridgeDialog,
  deleteBridgeDialog,
  linkBridgeDialog,
  markBridgeDialogRead,
  markBridgeRead,
  patchBridge,
  pressBridgeButton,
  removeBridgeDigitalUser,
  removeBridgeUser,
  setBridgeAvatar,
} from "./api";
import { bridgeCache } from "./cache";
import { useBridgeCallStore } from "./callStore";
import { type Bridge, hasMemberOperations } from "./records";

/** Where the viewer was when he asked: he may be elsewhere when the answer comes. */
interface Place {
  client: QueryClient;
  teamId: string;
}

interface Reactions<Variables, Result = void> {
  onSuccess?(result: Result, variables: Variables): void;
  onError?(error: Error, variables: Variables): void;
}

interface Steps<Variables, Result> extends Reactions<Variables, Result> {
  /** Shown at once, before the service has answered. */
  expect?(place: Place, variables: Variables): void;
  run(place: Place, variables: Variables): Promise<Result>;
  apply?(place: Place, result: Result, variables: Variables): void;
  recover?(place: Place, variables: Variables): void;
}

/** Whoever uses one words its failure. */
function useBridgeMutation<Variables, Result>({
  expect,
  run,
  apply,
  recover,
  onSuccess,
  onError,
}: Steps<Variables, Result>): UseMutationResult<Result, Error, Variables, Place> {
  const client = useQueryClient();
  const here = (): Place => ({ client, teamId: useTeamsStore.getState().activeWorkspaceId ?? "" });
  return useMutation({
    ...OWN_ERROR_MUTATION,
    onMutate(variables) {
      const place = here();
      expect?.(place, variables);
      return place;
    },
    mutationFn: (variables) => run(here(), variables),
    onSuccess(result, variables, place) {
      apply?.(place, result, variables);
      onSuccess?.(result, variables);
    },
    onError(error, variables, place) {
      if (place) recover?.(place, variables);
      onError?.(error, variables);
    },
  });
}

type Id = string | null | undefined;

// --- dialogs ---

/** By its title. */
export const useCreateBridgeDialog = (bridgeId: Id, reactions: Reactions<string> = {}) =>
  useBridgeMutation({
    ...reactions,
    run: ({ teamId }, title: string) => createBridgeDialog(teamId, bridgeId ?? "", title),
    apply: ({ client }) => void bridgeCache.invalidateTopics(client, bridgeId ?? ""),
  });

export const useDeleteBridgeDialog = (bridgeId: Id, reactions: Reactions<string> = {}) =>
  useBridgeMutation({
    ...reactions,
    run: ({ teamId }, dialogId: string) => deleteBridgeDialog(teamId, bridgeId ?? "", dialogId),
    apply: ({ client }) => void bridgeCache.invalidateTopics(client, bridgeId ?? ""),
  });

export const useCancelBridgeDialog = (bridgeId: Id, reactions: Reactions<string, boolean> = {}) =>
  useBridgeMutation({
    ...reactions,
    run: ({ teamId }, dialogId: string) => cancelBridgeDialog(teamId, bridgeId ?? "", dialogId),
  });

export const useLinkBridgeDialog = () =>
  useBridgeMutation({
    run: ({ teamId }, { bridgeId, topicId }: { bridgeId: string; topicId: string }) =>
      linkBridgeDialog(teamId, bridgeId, topicId),
    apply: (_, { threadId }, { bridgeId, topicId }) =>
      useBridgeCallStore.getState().rememberLinkedThread(bridgeId, topicId, threadId),
  });

export const usePressBridgeButton = (bridgeId: Id) =>
  useBridgeMutation({
    run: (
      { teamId },
      { topicId, ...button }: { topicId: string; buttonId: string; messageId: string | null },
    ) => pressBridgeButton(teamId, bridgeId ?? "", topicId, button),
  });

// --- reading ---

interface ReadDialog {
  bridgeId: string;
  topicId: string;
  messageId: string;
  /** The thread that mirrors the dialog. */
  threadId?: string | null;
}

function setUnread({ client, teamId }: Place, { bridgeId, topicId, threadId }: ReadDialog, unread: number) {
  bridgeCache.setTopicUnread(client, bridgeId, topicId, unread);
  const patch = { unreadMessagesCount: unread };
  if (threadId) teamOverviewCache.applyBridgeThreadPatch(client, { teamId }, threadId, patch);
}

function refreshUnread({ client, teamId }: Place, bridgeId: string): void {
  void bridgeCache.invalidateTopics(client, bridgeId);
  teamOverviewCache.invalidate(client, { teamId });
}

export const useMarkBridgeDialogRead = () =>
  useBridgeMutation({
    expect: (place, dialog: ReadDialog) => setUnread(place, dialog, 0),
    run: ({ teamId }, { bridgeId, topicId, messageId }) =>
      markBridgeDialogRead(teamId, bridgeId, topicId, messageId),
    apply(place, unread, dialog) {
      if (unread !== null) setUnread(place, dialog, unread);
    },
    recover: (place, { bridgeId }) => refreshUnread(place, bridgeId),
  });

export const useMarkBridgeRead = () =>
  useBridgeMutation({
    expect({ client, teamId }, bridgeId: string) {
      bridgeCache.clearTopicsUnread(client, bridgeId);
      teamOverviewCache.applyBridgePatch(client, { teamId }, bridgeId, { unreadMessagesCount: 0 });
    },
    run: ({ teamId }, bridgeId) => markBridgeRead(teamId, bridgeId),
    recover: refreshUnread,
  });

// --- the bridge itself ---

export const usePatchBridge = (
  bridgeId: Id,
  reactions: Reactions<{ bridgeId?: string; patch: BridgePatch }, Bridge> = {},
) =>
  useBridgeMutation({
    ...reactions,
    run: ({ teamId }, { bridgeId: other, patch }) => patchBridge(teamId, other ?? bridgeId ?? "", patch),
    apply({ client, teamId }, _, { bridgeId: other }) {
      void bridgeCache.invalidateBridge(client, other ?? bridgeId ?? "");
      teamOverviewCache.invalidate(client, { teamId });
    },
  });

export const useAddBridgeMembers = (bridgeId: Id) =>
  useBridgeMutation({
    run: ({ teamId }, members: Parameters<typeof addBridgeMembers>[2]) =>
      addBridgeMembers(teamId, bridgeId ?? "", members),
    apply: ({ client }, bridge) => bridgeCache.setBridge(client, bridge),
  });

/** Also for leaving it oneself. */
export const useRemoveBridgeMember = (bridgeId: Id) =>
  useBridgeMutation({
    run: ({ teamId }, { kind, id }: { kind: "bot" | "user"; id: string }) =>
      (kind === "bot" ? removeBridgeDigitalUser : removeBridgeUser)(teamId, bridgeId ?? "", id),
    apply({ client, teamId }, bridge) {
      if (bridge) return bridgeCache.setBridge(client, bridge);
      bridgeCache.removeBridge(client, bridgeId ?? "");
      teamOverviewCache.removeBridgeRow(client, { teamId }, bridgeId ?? "");
      teamOverviewCache.invalidate(client, { teamId });
    },
  });

/** Null takes the picture away. */
export const useSetBridgeAvatar = (bridgeId: Id) =>
  useBridgeMutation({
    run: ({ teamId }, file: File | null) => setBridgeAvatar(teamId, bridgeId ?? "", file),
    apply({ client, teamId }, bridge) {
      bridgeCache.setBridge(client, bridge);
      if (!hasMemberOperations(bridge)) return;
      const { id, avatarUrl } = bridge;
      teamOverviewCache.applyBridgePatch(client, { teamId }, id, { avatarUrl });
    },
  });
