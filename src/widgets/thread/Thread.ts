import { drawnAfterStart, lazyAfterStart } from "@/shared/lib/react/afterStart";
import { Composer } from "@/widgets/composer/Composer";
import { MediaPlayerBar } from "@/widgets/playback/MediaPlayerBar";
import { ThreadCallBubble } from "./ThreadCallBubble";
import { ThreadMainColumn } from "./ThreadMainColumn";
import { ThreadMessages } from "./ThreadMessages";
import { ThreadPinnedBanner } from "./ThreadPinnedBanner";
import { ThreadRoot } from "./ThreadRoot";
import { CallColumn, ThreadSidebar } from "./ThreadSidebar";

const BroadcastToggleButton = lazyAfterStart(() => import("@/widgets/relations/BroadcastToggleButton"));
const BroadcastRecipientsBar = drawnAfterStart(() => import("@/widgets/relations/BroadcastRecipientsBar"));

const ConversationCallBar = drawnAfterStart(() => import("./ConversationCallBar"));

/**
 * A conversation's screen in pieces. `Root` holds them all, `MainColumn` the bars, the messages and the composer;
 * `Sidebar` and `CallColumn` stand beside it.
 */
export const Thread = {
  Root: ThreadRoot,
  MainColumn: ThreadMainColumn,
  MediaPlayerBar,
  CallColumn,
  PinnedBanner: ThreadPinnedBanner,
  Messages: ThreadMessages,
  Composer,
  Sidebar: ThreadSidebar,
  ConversationCallBar,
  ThreadCallBubble,
  BroadcastToggleButton,
  BroadcastRecipientsBar,
};
