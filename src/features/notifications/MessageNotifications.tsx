import { useNotificationClicks } from "./useNotificationClicks";
import { useTeamMessageNotifications } from "./useTeamMessageNotifications";

/** Once in each window. */
export default function MessageNotifications({ teamId }: { teamId: string | null }) {
  useTeamMessageNotifications(teamId);
  useNotificationClicks();
  return null;
}
