import { teamRosterMentionLookup } from "@/entities/team-overview/membersStore";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import type { PinnedMessage } from "@/entities/threads/pinnedMessages";
import { useThreadActions, useThreadCallbacks, useThreadInfo } from "@/features/conversation/threadContexts";
import { useOptionalThreadData } from "@/features/conversation/threadData";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { PinnedMessageBanner } from "./PinnedMessageBanner";

const NO_PINS: PinnedMessage[] = [];

/** The pinned messages of the conversation; each tap goes to the shown one and shows the next. */
export function ThreadPinnedBanner() {
  const { thread, permissions } = useThreadInfo();
  const { onPinMessage } = useThreadCallbacks();
  const { setPinnedPanelOpen } = useThreadActions();
  // The service lists the newest pin first.
  const pins = useOptionalThreadData(({ details }) => details?.pinnedMessages) ?? NO_PINS;
  const [activeIndex, setActiveIndex] = useKeyedState(thread.id, 0);
  const index = Math.min(activeIndex, pins.length - 1);

  return (
    <PinnedMessageBanner
      pins={pins}
      activeIndex={index}
      mentionLookup={teamRosterMentionLookup}
      onTapBanner={(messageId) => {
        useMessageJumpStore.getState().requestJump(String(thread.id), messageId);
        setPinnedPanelOpen(false);
        setActiveIndex((index + 1) % pins.length);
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
