/*
 * Turns the current path into an entry of the recent places and renders nothing. The path is
 * parsed into a surface, which is recorded when it opens, renamed when its title is known and
 * removed when access to it is lost. Title and loss are read from the query cache that the page
 * fills, so no request starts here.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useLayoutEffect, useMemo, useSyncExternalStore } from "react";
import { useLocation } from "react-router";
import { threadDetailsCache } from "@/entities/threads/cache";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { asNonBlankText } from "@/shared/lib/wire/fields";
import { useRecentSurfacesStore } from "./store";
import { parseRecentSurface, type RecentSurface } from "./surfaces";

/** Remembers which places are opened. */
export default function RecentSurfaceRecorder({ teamId }: { teamId: string }) {
  const { pathname } = useLocation();
  const viewerId = useViewerUuid();
  // A layout effect runs before the plain effects below, so the store belongs to this viewer by
  // the time something is recorded.
  useLayoutEffect(() => useRecentSurfacesStore.getState().bind(viewerId), [viewerId]);

  // The effects depend on this object, so it must stay the same while the path does.
  const surface = useMemo(() => parseRecentSurface(pathname), [pathname]);
  const { title, isGone } = useOpenConversation(teamId, surface);
  useEffect(() => {
    if (!viewerId || !surface) return;
    const { record, remove } = useRecentSurfacesStore.getState();
    // When the error arrives the effect runs again and takes back what it recorded before.
    // Recording with a null title leaves a name that is already known.
    if (isGone) remove(surface.key);
    else record(surface, null);
  }, [viewerId, surface, isGone]);

  // The overview names only those chats of a stream that are unread.
  useEffect(() => {
    if (surface?.kind === "thread" && title) useRecentSurfacesStore.getState().rename(surface.key, title);
  }, [surface, title]);
  return null;
}

/** What is known of the open conversation, as soon as its page has loaded it. */
function useOpenConversation(teamId: string, surface: RecentSurface | null) {
  const client = useQueryClient();
  const isConversation = surface?.kind === "thread" || surface?.kind === "chat";
  // For other kinds it is null: nothing is subscribed, the title is null and nothing counts as
  // gone.
  const threadId = isConversation ? surface.id : null;
  const subscribe = useCallback(
    (onChange: () => void) => {
      if (!threadId) return () => {};
      const [, team, thread] = threadDetailsCache.keys.detailsPrefix({ teamId, threadId });
      // The cache reports changes of all its queries, so those of other threads are filtered out
      // by the start of the key.
      return client.getQueryCache().subscribe(({ query: { queryKey } }) => {
        if (queryKey[0] === "thread" && queryKey[1] === team && queryKey[2] === thread) onChange();
      });
    },
    [client, teamId, threadId],
  );
  // Both snapshots are plain values, as a new object at each read would make React render without
  // end.
  const title = useSyncExternalStore(subscribe, () =>
    threadId ? asNonBlankText(threadDetailsCache.readDetails(client, { teamId, threadId })?.title) : null,
  );
  const isGone = useSyncExternalStore(subscribe, () => {
    if (!threadId) return false;
    // The error belongs to one exact query, so the stream is needed here, while the prefix above
    // does without it.
    const key = threadDetailsCache.keys.details({ teamId, threadId, streamId: surface?.streamId });
    return isAccessLostError(client.getQueryState(key)?.error);
  });
  return { title, isGone };
}
