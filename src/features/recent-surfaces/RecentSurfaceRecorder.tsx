import { useQueryClient } from "@tanstack/react-query";
import { useCallback, useEffect, useLayoutEffect, useMemo, useSyncExternalStore } from "react";
import { useLocation } from "react-router";
import { threadDetailsCache } from "@/entities/threads/cache";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { asNonBlankText } from "@/shared/lib/wire/fields";
import { useRecentSurfacesStore } from "./store";
import { parseRecentSurface } from "./surfaces";

/** Remembers which places are opened. */
export default function RecentSurfaceRecorder({ teamId }: { teamId: string }) {
  const { pathname } = useLocation();
  const viewerId = useViewerUuid();
  useLayoutEffect(() => useRecentSurfacesStore.getState().bind(viewerId), [viewerId]);

  const surface = useMemo(() => parseRecentSurface(pathname), [pathname]);
  useEffect(() => {
    if (viewerId && surface) useRecentSurfacesStore.getState().record(surface, null);
  }, [viewerId, surface]);

  // The overview names only those chats of a stream that are unread.
  const title = useLiveThreadTitle(teamId, surface?.kind === "thread" ? surface.id : null);
  useEffect(() => {
    if (surface && title) useRecentSurfacesStore.getState().rename(surface.key, title);
  }, [surface, title]);
  return null;
}

/** What the chat of a stream is called, as soon as its page has loaded it. */
function useLiveThreadTitle(teamId: string, threadId: string | null): string | null {
  const client = useQueryClient();
  const subscribe = useCallback(
    (onChange: () => void) => {
      if (!threadId) return () => {};
      const [, team, thread] = threadDetailsCache.keys.detailsPrefix({ teamId, threadId });
      return client.getQueryCache().subscribe(({ query: { queryKey } }) => {
        if (queryKey[0] === "thread" && queryKey[1] === team && queryKey[2] === thread) onChange();
      });
    },
    [client, teamId, threadId],
  );
  return useSyncExternalStore(subscribe, () =>
    threadId ? asNonBlankText(threadDetailsCache.readDetails(client, { teamId, threadId })?.title) : null,
  );
}
