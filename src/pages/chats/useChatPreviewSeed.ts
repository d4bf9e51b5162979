import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import type { LastMessage } from "@/entities/conversations/applyNews";
import { conversationKey } from "@/entities/conversations/key";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { lastMessageAmong, tellLoaded } from "@/features/sidebar-items/lastMessage";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";

/** The newest message that the open chat holds is what its row in the sidebar shows. */
export function useChatPreviewSeed(teamId: string, chatId: string): void {
  const client = useQueryClient();
  useEffect(() => {
    const scope = { teamId: asTeamId(teamId), threadId: toThreadId(chatId) };
    const key = conversationKey(teamId, chatId);
    let seeded: LastMessage | null = null;
    const seed = () => {
      const last = lastMessageAmong(
        threadMessagesCache.getThreadMessagesData(client, scope)?.pages.flat() ?? [],
      );
      // Who has read it is told to the lists themselves.
      if (last && (last.id !== seeded?.id || last.text !== seeded.text)) tellLoaded(key, last);
      // What was stored may have been deleted since, what was being sent may have failed.
      const isGone = seeded && seeded.text !== last?.text && seeded.at > (last?.at ?? 0);
      if (isGone) teamOverviewCache.refetchSoon(client, { teamId });
      seeded = last;
    };
    seed();
    return client.getQueryCache().subscribe((event) => {
      if (event.type !== "updated" || event.action.type !== "success") return;
      const [kind, team, thread] = event.query.queryKey;
      // Afterwards: the change that this event tells of may still be on its way into the cache.
      if (kind === "thread-messages" && team === teamId && thread === chatId) {
        queueMicrotask(seed);
      }
    });
  }, [client, teamId, chatId]);
}
