import { PersonalFarewellDialog } from "./PersonalFarewellDialog";
import { useGlobalChatNotifications } from "./useGlobalChatNotifications";
import { useGlobalUserRealtime } from "./useGlobalUserRealtime";

/** Once in each window, where personal chats have a service of their own. */
export default function PersonalMessages() {
  useGlobalUserRealtime();
  useGlobalChatNotifications();
  return <PersonalFarewellDialog />;
}
