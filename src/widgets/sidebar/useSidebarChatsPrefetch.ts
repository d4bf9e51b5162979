import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useRef } from "react";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import type { SidebarItem } from "@/features/sidebar-items/items";
import type { HoverPrefetch } from "@/features/thread-messages/useHoverPrefetch";
import { getPersistedQueryData } from "@/shared/lib/query/persister";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";

const ITEMS_TO_LOOK_AT = 12;
const CHATS_TO_LOAD = 3;
const PAUSE_MS = 250;

/** Loads the first chats of a workspace once it is shown, so that the one opened first is there at once. */
export function useSidebarChatsPrefetch(
  teamId: string | null | undefined,
  items: readonly SidebarItem[],
  prefetch: HoverPrefetch,
): void {
  const client = useQueryClient();
  const lastTeamId = useRef<string | null>(null);
  const hasItems = items.length > 0;

  const isCached = (teamId: string, chatId: string) => {
    const scope = { teamId: asTeamId(teamId), threadId: toThreadId(chatId) };
    const isLoaded = threadMessagesCache.getThreadMessagesData(client, scope) !== undefined;
    return isLoaded || getPersistedQueryData(threadMessagesCache.keys.list(scope)) !== undefined;
  };
  const start = useEffectEvent((teamId: string) => {
    lastTeamId.current = teamId;
    return items
      .slice(0, ITEMS_TO_LOOK_AT)
      .filter(({ kind, id }) => kind === "chat" && !isCached(teamId, id))
      .slice(0, CHATS_TO_LOAD)
      .map(({ id }, index) =>
        setTimeout(() => {
          if (!isCached(teamId, id)) prefetch.chat(teamId, id);
        }, index * PAUSE_MS),
      );
  });

  useEffect(() => {
    if (!teamId || !hasItems || lastTeamId.current === teamId) return;
    let timers: ReturnType<typeof setTimeout>[] = [];
    const stopWaiting = whenIdle(() => {
      timers = start(teamId);
    });
    return () => {
      stopWaiting();
      timers.forEach(clearTimeout);
    };
  }, [teamId, hasItems]);
}

function whenIdle(callback: () => void): () => void {
  // Safari has no idle callbacks.
  if (typeof requestIdleCallback !== "function") {
    const timer = setTimeout(callback, 350);
    return () => clearTimeout(timer);
  }
  const handle = requestIdleCallback(callback, { timeout: 2000 });
  return () => cancelIdleCallback(handle);
}
