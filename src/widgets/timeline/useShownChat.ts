import { useMemo, useRef } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import { useHiddenRelations } from "@/features/conversation/useHiddenRelations";
import type { VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import { splitTimelineMessages } from "./hiddenMessages";
import type { MessageRendererProps } from "./rendererProps";
import { useIsInSight } from "./useIsInSight";
import { useStartMove } from "./useStartMove";
import { useTimelineMessages } from "./useTimelineMessages";

type Viewer = Pick<MessageRendererProps, "currentUserId" | "viewerUuid">;

export type ShownChat = ReturnType<typeof useShownChat>;

/** The conversation as its timeline shows it, and the list that it is shown in. */
export function useShownChat({ currentUserId, viewerUuid }: Viewer) {
  const thread = useThreadData(({ about }) => about);
  const relations = useThreadData((data) => data.relations?.list);
  const { hidden: hiddenRelationIds } = useHiddenRelations();
  const loaded = useTimelineMessages();
  const { list: loadedMessages, older, window: unreadWindow } = loaded;
  const threadId = String(thread.id);
  const teamId = thread.teamId || null;

  const { shown: messages, hidden: hiddenMessages } = useMemo(
    () => splitTimelineMessages(loadedMessages, hiddenRelationIds, relations),
    [loadedMessages, hiddenRelationIds, relations],
  );

  return {
    thread,
    threadId,
    teamId,
    viewerId: currentUserId,
    viewerIds: [currentUserId, viewerUuid],
    list: useRef<VirtualListHandle>(null),
    isInSight: useIsInSight(),
    startMove: useStartMove(),
    loaded,
    /** Those that have rows. */
    messages,
    hiddenMessages,
    isFetching: loaded.isFetching,
    isLoaded: !loaded.isLoading && !unreadWindow?.isPlaceholder,
    isLive: loaded.isLive,
    canLoadMore: older.load !== undefined,
    isLoadingMore: older.isLoading,
    onLoadMore: older.load,
    unreadWindow,
    hasNewer: unreadWindow?.hasNewer ?? false,
  };
}
