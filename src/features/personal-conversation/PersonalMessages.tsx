import { PersonalFarewellDialog } from "./PersonalFarewellDialog";
import { usePersonalChatNotifications } from "./usePersonalChatNotifications";
import { usePersonalUserRealtime } from "./usePersonalUserRealtime";

/** Once in each window, where personal chats have a service of their own. */
export default function PersonalMessages() {
  usePersonalUserRealtime();
  usePersonalChatNotifications();
  return <PersonalFarewellDialog />;
}
