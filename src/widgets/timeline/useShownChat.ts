import { useMemo, useRef } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import { useHiddenRelations } from "@/features/conversation/useHiddenRelations";
import type { VirtualListHandle } from "@/shared/ui/virtual-list/VirtualList";
import { filterHiddenTimelineMessages, isHiddenServiceMessage } from "./hiddenMessages";
import type { MessageRendererProps } from "./rendererProps";
import { useIsInSight } from "./useIsInSight";
import { useStartMove } from "./useStartMove";
import { useTimelineMessages } from "./useTimelineMessages";

const NO_MESSAGES: never[] = [];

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

  const messages = useMemo(
    () => filterHiddenTimelineMessages(loadedMessages, hiddenRelationIds, relations),
    [loadedMessages, hiddenRelationIds, relations],
  );
  const hiddenMessages = useMemo(
    () =>
      messages === loadedMessages
        ? NO_MESSAGES
        : loadedMessages.filter((message) => isHiddenServiceMessage(message, hiddenRelationIds)),
    [messages, loadedMessages, hiddenRelationIds],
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
    /** Seen with the rest, although they have no rows. */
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
