import type { ReactNode } from "react";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { Composer } from "@/widgets/composer/Composer";
import { MediaPlayerBar } from "@/widgets/playback/MediaPlayerBar";
import { ThreadHeader } from "./ThreadHeader";
import { ThreadMainColumn } from "./ThreadMainColumn";
import { ThreadMessages } from "./ThreadMessages";
import { ThreadPinnedBanner } from "./ThreadPinnedBanner";
import { ThreadRoot, ThreadWithData } from "./ThreadRoot";
import { ThreadSidebar } from "./ThreadSidebar";

const ThreadNotificationsBell = lazyAfterStart(async () => ({
  default: (await import("@/features/conversation-actions/ThreadNotificationsBell")).ThreadNotificationsBell,
}));

const BroadcastToggleButton = lazyAfterStart(() => import("@/widgets/relations/BroadcastToggleButton"));
const BroadcastRecipientsBar = lazyAfterStart(() => import("@/widgets/relations/BroadcastRecipientsBar"));

// This client makes no calls yet. Pages keep the places for them, and nothing is drawn there.
const Nothing = () => null;
const CallColumn = (_: { onShow?: () => void; yieldTo?: unknown }) => null;
const CallControlsProvider = ({ children }: { children: ReactNode }) => children;

/**
 * A conversation's screen in pieces. `Root` holds them all, `MainColumn` the bars, the messages and the composer;
 * `Sidebar` and `CallColumn` stand beside it.
 */
export const Thread = {
  Root: ThreadRoot,
  WithData: ThreadWithData,
  MainColumn: ThreadMainColumn,
  Header: ThreadHeader,
  MediaPlayerBar,
  CallColumn,
  PinnedBanner: ThreadPinnedBanner,
  Messages: ThreadMessages,
  Composer,
  Sidebar: ThreadSidebar,
  CallControlsProvider,
  ConversationCallBar: Nothing,
  CallToggleButton: Nothing,
  ThreadCallBubble: Nothing,
  ThreadNotificationsBell,
  BroadcastToggleButton,
  BroadcastRecipientsBar,
};
