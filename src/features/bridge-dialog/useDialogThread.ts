import { useQuery } from "@tanstack/react-query";
import { linkBridgeDialog } from "@/entities/bridges/api";
import { bridgeCache } from "@/entities/bridges/cache";
import { useIsBuilderBridge, useKeptDialog } from "@/entities/bridges/queries";
import type { BridgeDialog } from "@/entities/bridges/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import { registerBridgeDialogThread } from "@/shared/lib/addresses/bridgeDialogs";
import { ApiError } from "@/shared/lib/http/ApiError";

/**
 * The thread that mirrors a dialog. Null: there is none, so that only the bridge's own routes lead to it; undefined:
 * that isn't known yet. `dialog`: undefined while the list of dialogs loads, null when it isn't listed.
 */
export function useDialogThread(
  bridgeId: string,
  dialogId: string,
  dialog: BridgeDialog | null | undefined,
): string | null | undefined {
  const teamId = useActiveWorkspaceId() ?? "";
  const isBuilder = useIsBuilderBridge(bridgeId);
  const kept = useKeptDialog(bridgeId, dialogId);
  // Letters and the builder's work have no counterpart among the workspace's threads. A stopped app lists nothing, but
  // the threads of dialogs that stand among the chats can be read all the same.
  const known = isBuilder || dialog?.mail ? undefined : dialog ? dialog.threadId : kept?.id;
  const mustLink = known === null;
  const link = useQuery({
    queryKey: bridgeCache.keys.dialogThread(bridgeId, dialogId),
    queryFn: () => linkBridgeDialog(teamId, bridgeId, dialogId),
    enabled: Boolean(mustLink && teamId),
    retry: 1,
  });
  const threadId = known ?? (mustLink ? link.data?.threadId : undefined);
  // Before anything asks for the thread: its path leads through the bridge.
  if (threadId) registerBridgeDialogThread(threadId, bridgeId);
  const details = useThreadDetailsQuery(teamId, threadId, { resource: "bridge_dialog" });

  if (dialog === undefined) return undefined;
  if (known === undefined || (mustLink && link.isError)) return null;
  if (!threadId) return undefined;
  if (details.data) return threadId;
  const isGone = details.failureReason instanceof ApiError && details.failureReason.status === 404;
  return details.isError || isGone ? null : undefined;
}
