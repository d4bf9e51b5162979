import { getThread } from "@/entities/threads/api";
import { useRecentSurfacesStore } from "./store";
import { recentSurfaceKey } from "./surfaces";

/** For a chat that got a new name. The overview names only unread ones, so the service is asked for it. */
export async function renameRecentThread(
  teamId: string,
  threadId: string,
  streamId: string | null,
): Promise<void> {
  const key = recentSurfaceKey("thread", threadId);
  const { list, rename } = useRecentSurfacesStore.getState();
  if (!list.some((entry) => entry.key === key)) return;
  const thread = await getThread(teamId, threadId, { streamId }).catch(() => null);
  if (thread?.title) rename(key, thread.title);
}
