import { focusManager } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { type PageLifecycleEvent, pageLifecycle } from "./pageLifecycle";

export interface RecoveryOptions {
  forceReconnectSockets(): void;
  /** How long ago the last socket message came, in milliseconds; null when nobody can tell. */
  getLastMessageElapsed?(): number | null;
  isSocketHealthy?(): boolean;
}

const HEARTBEAT_MS = 30_000;
const LONG_SLEEP_MS = 30_000;
const LONG_FREEZE_MS = 5_000;

type Recovery = { reconnect: boolean; refresh: boolean };

/** What has to be renewed after an event. */
export function planRecovery(event: PageLifecycleEvent, options: RecoveryOptions): Recovery {
  switch (event.type) {
    case "visibility_visible": {
      const isLongSleep = event.hiddenForMs > LONG_SLEEP_MS;
      // Sockets of a hidden page often live on, so their last sign of life says more than the time away.
      const silentForMs = options.getLastMessageElapsed?.() ?? null;
      const reconnect = silentForMs === null ? isLongSleep : silentForMs > 2 * HEARTBEAT_MS;
      return { reconnect, refresh: true };
    }
    case "bfcache_restore":
      return { reconnect: true, refresh: true };
    case "resume": {
      const wasFrozen = event.frozenForMs > LONG_FREEZE_MS;
      return { reconnect: wasFrozen, refresh: wasFrozen };
    }
    case "online":
      return { reconnect: options.isSocketHealthy?.() === false, refresh: false };
    default:
      return { reconnect: false, refresh: false };
  }
}

export function usePageLifecycleRecovery(options: RecoveryOptions): void {
  const recover = useEffectEvent((event: PageLifecycleEvent) => {
    const { reconnect, refresh } = planRecovery(event, options);
    if (reconnect) options.forceReconnectSockets();
    // Somebody who comes back to the window gets the same: what is outdated, and changes while one looks.
    if (refresh) focusManager.onFocus();
  });
  useEffect(() => pageLifecycle.subscribe((event) => recover(event)), []);
}
