/*
 * Reads the system's permission for one kind of media and reads it again when the window gets
 * focus or the page's visibility changes, since the setting is changed elsewhere.
 */
import { useCallback, useEffect, useState } from "react";
import type { MediaAccessKind, MediaAccessStatus } from "@/shared/lib/desktop/contract";
import { getMediaAccessStatus } from "@/shared/lib/desktop/mediaAccess";

/** What the system lets the desktop application do; null in browsers. It is changed in another window. */
export function useSystemAccess(kind: MediaAccessKind) {
  const [status, setStatus] = useState<MediaAccessStatus | null>(null);
  // Stable for one kind; another kind makes a new function, and the effect then moves the
  // listeners and asks again.
  const refresh = useCallback(async () => setStatus(await getMediaAccessStatus(kind)), [kind]);
  useEffect(() => {
    void refresh();
    window.addEventListener("focus", refresh);
    document.addEventListener("visibilitychange", refresh);
    return () => {
      window.removeEventListener("focus", refresh);
      document.removeEventListener("visibilitychange", refresh);
    };
  }, [refresh]);
  // Not refused while the status is still null.
  return { isRefused: status === "denied" || status === "restricted", status, refresh };
}
