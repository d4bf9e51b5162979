import { useMemo, useState } from "react";
import { teamRosterMentionLookup } from "@/entities/team-overview/membersStore";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import type { PinnedMessage } from "@/entities/threads/pinnedMessages";
import { useThreadActions, useThreadCallbacks, useThreadInfo } from "@/features/conversation/threadContexts";
import { useOptionalThreadData } from "@/features/conversation/threadData";
import { orderPinnedMessages } from "@/widgets/timeline/pinnedMessages";
import { PinnedMessageBanner } from "./PinnedMessageBanner";

const NO_PINS: PinnedMessage[] = [];

/** The pinned messages of the conversation; each tap goes to the shown one and shows the next. */
export function ThreadPinnedBanner() {
  const { thread, permissions } = useThreadInfo();
  const { onPinMessage } = useThreadCallbacks();
  const { setPinnedPanelOpen } = useThreadActions();
  const pinned = useOptionalThreadData()?.details?.pinned_messages ?? NO_PINS;
  const pins = useMemo(() => orderPinnedMessages(pinned), [pinned]);
  const [shown, setShown] = useState({ threadId: thread.id, index: 0 });
  const index = shown.threadId === thread.id ? Math.min(shown.index, pins.length - 1) : 0;

  return (
    <PinnedMessageBanner
      pins={pins}
      activeIndex={index}
      mentionLookup={teamRosterMentionLookup}
      onTapBanner={(messageId) => {
        useMessageJumpStore.getState().requestJump(String(thread.id), messageId);
        setShown({ threadId: thread.id, index: (index + 1) % pins.length });
      }}
      onOpenList={() => setPinnedPanelOpen(true)}
      onUnpin={
        permissions.canSendMessages && onPinMessage
          ? (messageId) => void onPinMessage(messageId, false)
          : undefined
      }
    />
  );
}
