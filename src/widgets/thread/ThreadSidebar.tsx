import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { DETAILS_BUTTON_CLASS } from "@/widgets/thread-details/detailsStyles";
import { ThreadDetailsPanel } from "@/widgets/thread-details/ThreadDetailsPanel";

const ChatActionsMenu = lazyAfterStart(() => import("./ChatActionsMenu"));
const MENU = <ChatActionsMenu triggerClassName={DETAILS_BUTTON_CLASS} />;

export const ThreadSidebar = () => <ThreadDetailsPanel menu={MENU} />;
