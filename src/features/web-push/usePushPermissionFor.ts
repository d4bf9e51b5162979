import {
  type NotificationPermissionState,
  requestNotificationPermission,
  useNotificationPermission,
} from "@/features/notifications/useNotificationPermission";
import { readPushSettings } from "./pushSettings";

export interface PushPermission {
  permission: NotificationPermissionState;
  /** `WebPush` registers the browser once it is granted. */
  request(): Promise<NotificationPermissionState>;
}

/** Null where there is no push, or nobody to register for it: then no screen speaks of it. */
export function usePushPermissionFor(userId: string | null): PushPermission | null {
  const permission = useNotificationPermission();
  return userId && readPushSettings() ? { permission, request: requestNotificationPermission } : null;
}
