import type { QueryClient } from "@tanstack/react-query";
import type { MessageMirror } from "@/entities/relations/records";
import { threadDetailsCache } from "@/entities/threads/cache";
import { fetchThreadDetails } from "@/entities/threads/queries";
import { isThreadMuted } from "@/features/thread-messages/threadAlerts";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";

/** Whether the viewer has silenced the place in which a message was written that he gets as a copy. */
export async function isOriginMuted(
  client: QueryClient,
  teamId: string,
  { type, threadId, streamId, bridgeId, externalThreadId }: MessageMirror["place"],
  { isViewerThere }: { isViewerThere: boolean },
): Promise<boolean> {
  if (type === "bridge_dialog") {
    const dialog = outsideDialogKey(bridgeId ?? "", externalThreadId ?? "");
    return isThreadMuted(client, { teamId, threadId: dialog, resource: type });
  }
  if (type === "chat") return isThreadMuted(client, { teamId, threadId, resource: type });
  // Only its details tell that a chat of a stream is silent.
  if (isViewerThere && !threadDetailsCache.readDetails(client, { teamId, threadId })) {
    const queryKey = threadDetailsCache.keys.details({ teamId, threadId, streamId });
    const queryFn = () => fetchThreadDetails(teamId, threadId, { streamId });
    await client.fetchQuery({ queryKey, queryFn }).catch(() => null);
  }
  return isThreadMuted(client, { teamId, threadId, streamId });
}
