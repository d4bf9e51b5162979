import { useEffect, useState } from "react";
import { asRecord } from "../wire/fields";
import { getDesktopBridge } from "./bridge";
import { openMediaAccessSettings } from "./mediaAccess";

/** Whether the system shows the application's notifications. In a browser there is nothing to fail. */
export function useDesktopNotificationsState() {
  const [hasFailed, setHasFailed] = useState(false);

  useEffect(() => {
    const notifications = getDesktopBridge()?.notificationsState;
    if (!notifications) return;
    let isTold = false;
    const follow = (state: unknown) => {
      isTold = true;
      setHasFailed(asRecord(state)?.ok === false);
    };
    try {
      const stop = notifications.subscribe(follow);
      notifications.get().then(
        (state) => isTold || follow(state),
        () => {},
      );
      return () => {
        isTold = true;
        stop();
      };
    } catch {
      // A host that can't tell: then only the browser's permission counts.
    }
  }, []);

  return { hasFailed, openSettings: () => openMediaAccessSettings("notifications") };
}
