import { drawnAfterStart, lazyAfterStart } from "@/shared/lib/react/afterStart";
import { DETAILS_BUTTON_CLASS } from "@/widgets/thread-details/detailsStyles";
import { ThreadDetailsPanel } from "@/widgets/thread-details/ThreadDetailsPanel";

const ChatActionsMenu = lazyAfterStart(() => import("./ChatActionsMenu"));
const MENU = <ChatActionsMenu triggerClassName={DETAILS_BUTTON_CLASS} />;

export const CallColumn = drawnAfterStart(() => import("@/widgets/playback/CallColumn"));

export const ThreadSidebar = () => (
  <>
    <CallColumn />
    <ThreadDetailsPanel menu={MENU} />
  </>
);
