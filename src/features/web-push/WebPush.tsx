import { useEffect } from "react";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useNotificationPermission } from "@/features/notifications/useNotificationPermission";
import { retryFailedPushSync, syncPushToken } from "./pushToken";

/** Registers this browser for whoever is signed in, once he allows it: here, in the settings or in the browser's own. */
export default function WebPush() {
  const userId = useViewerUuid();
  const isAllowed = useNotificationPermission() === "granted";
  useEffect(() => {
    if (!userId || !isAllowed) return;
    void syncPushToken(userId);
    const retry = () => void retryFailedPushSync(userId);
    window.addEventListener("focus", retry);
    window.addEventListener("online", retry);
    return () => {
      window.removeEventListener("focus", retry);
      window.removeEventListener("online", retry);
    };
  }, [userId, isAllowed]);
  return null;
}
