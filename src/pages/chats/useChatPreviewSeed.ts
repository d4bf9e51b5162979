import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { sidebarActivityStore } from "@/entities/team-overview/activityStore";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { streamPreviewFromMessages } from "@/features/sidebar-items/messagePreview";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";

/** The newest message that the open chat holds is what its row in the sidebar shows. */
export function useChatPreviewSeed(teamId: string, chatId: string): void {
  const client = useQueryClient();
  useEffect(() => {
    const scope = { teamId: asTeamId(teamId), threadId: toThreadId(chatId) };
    let seeded: ReturnType<typeof streamPreviewFromMessages> | undefined;
    const seed = () => {
      const pages = threadMessagesCache.getThreadMessagesData(client, scope)?.pages;
      const preview = pages && streamPreviewFromMessages(pages.flat(), 0);
      if (preview) sidebarActivityStore.getState().seedPreview(teamId, chatId, preview.text, preview.ts);
      // What was stored may have been deleted since, what was being sent may have failed.
      const isGone = seeded && seeded.text !== preview?.text && seeded.ts > (preview?.ts ?? 0);
      if (isGone) teamOverviewCache.invalidate(client, { teamId });
      seeded = preview;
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
