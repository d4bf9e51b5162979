import type { ReactNode } from "react";
import { Composer } from "@/widgets/composer/Composer";
import { MediaPlayerBar } from "@/widgets/playback/MediaPlayerBar";
import { ThreadMainColumn } from "./ThreadMainColumn";
import { ThreadMessages } from "./ThreadMessages";
import { ThreadModals } from "./ThreadModals";
import { ThreadPinnedBanner } from "./ThreadPinnedBanner";
import { ThreadRoot, ThreadWithData } from "./ThreadRoot";
import { ThreadSidebar } from "./ThreadSidebar";

// Pages place these where they belong; each draws nothing until there is something to show.
const Nothing = () => null;
const CallColumn = (_: { onShow?: () => void; yieldTo?: unknown }) => null;
const CallControlsProvider = ({ children }: { children: ReactNode }) => children;

/**
 * A conversation's screen in pieces. `Root` holds them all, `MainColumn` the bars, the messages and the composer;
 * `Sidebar`, `CallColumn` and `Modals` stand beside it.
 */
export const Thread = {
  Root: ThreadRoot,
  WithData: ThreadWithData,
  MainColumn: ThreadMainColumn,
  MediaPlayerBar,
  CallColumn,
  PinnedBanner: ThreadPinnedBanner,
  Messages: ThreadMessages,
  Composer,
  Sidebar: ThreadSidebar,
  Modals: ThreadModals,
  CallControlsProvider,
  ConversationCallBar: Nothing,
  CallToggleButton: Nothing,
  ThreadCallBubble: Nothing,
  ThreadNotificationsBell: Nothing,
  BroadcastToggleButton: Nothing,
};
