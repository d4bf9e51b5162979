import { getDesktopBridge } from "../desktop/bridge";
import { diagnosticsLog } from "../diagnostics/breadcrumbs";
import { telemetry } from "../diagnostics/telemetry";

type Change =
  | { type: "visibility_hidden" | "bfcache_restore" | "online" | "offline" | "freeze" }
  | { type: "visibility_visible"; hiddenForMs: number }
  | { type: "resume"; frozenForMs: number };

export type PageLifecycleEvent = Change & { timestamp: number };
type Listener = (event: PageLifecycleEvent) => void;

const HISTORY_LENGTH = 50;
const TICK_MS = 15_000;
/** A longer pause between two ticks means that the computer slept. */
const SLEEP_GAP_MS = 90_000;
const RETURN_FRESHNESS_MS = 5_000;
const BACKGROUND_MS = 30_000;

/** Turns the browser's many signs of being away and coming back into one stream of events. */
class PageLifecycle {
  #listeners = new Set<Listener>();
  #history: PageLifecycleEvent[] = [];
  #stop: (() => void) | null = null;

  start(): void {
    if (this.#stop) return;
    this.#stop = typeof document === "undefined" ? () => {} : this.#watch();
  }

  stop(): void {
    if (!this.#stop) return;
    this.#stop();
    this.#stop = null;
    this.#listeners.clear();
    this.#history = [];
  }

  subscribe(listener: Listener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  getLastEvent(): PageLifecycleEvent | null {
    return this.#history.at(-1) ?? null;
  }

  /** Oldest first. */
  getHistory(): PageLifecycleEvent[] {
    return [...this.#history];
  }

  #watch(): () => void {
    let hiddenAt: number | null = null;
    let frozenAt: number | null = null;
    let tickedAt = Date.now();

    const sinceLastTick = () => {
      const now = Date.now();
      const gap = now - tickedAt;
      tickedAt = now;
      return gap;
    };
    const wakeUp = (frozenForMs: number) => {
      frozenAt = null;
      this.#emit({ type: "resume", frozenForMs });
    };

    const watching = new AbortController();
    const { signal } = watching;
    document.addEventListener(
      "visibilitychange",
      () => {
        if (document.hidden) {
          hiddenAt = Date.now();
          this.#emit({ type: "visibility_hidden" });
        } else {
          const hiddenForMs = hiddenAt === null ? 0 : Date.now() - hiddenAt;
          hiddenAt = null;
          this.#emit({ type: "visibility_visible", hiddenForMs });
        }
      },
      { signal },
    );
    const onPageShow = (event: PageTransitionEvent) => {
      if (event.persisted) this.#emit({ type: "bfcache_restore" });
    };
    window.addEventListener("pageshow", onPageShow, { signal });
    window.addEventListener("online", () => this.#emit({ type: "online" }), { signal });
    window.addEventListener("offline", () => this.#emit({ type: "offline" }), { signal });
    // Only some browsers tell these two.
    document.addEventListener(
      "freeze",
      () => {
        frozenAt = Date.now();
        this.#emit({ type: "freeze" });
      },
      { signal },
    );
    document.addEventListener("resume", () => wakeUp(frozenAt === null ? 0 : Date.now() - frozenAt), {
      signal,
    });

    const ticking = setInterval(() => {
      const gap = sinceLastTick();
      if (gap > SLEEP_GAP_MS) wakeUp(gap - TICK_MS);
    }, TICK_MS);
    // The system's own word counts as a long sleep, also when the last tick is recent.
    const unsubscribeHost = getDesktopBridge()?.onPowerResume?.(() =>
      wakeUp(Math.max(sinceLastTick(), SLEEP_GAP_MS)),
    );

    return () => {
      watching.abort();
      clearInterval(ticking);
      unsubscribeHost?.();
    };
  }

  #emit(change: Change): void {
    const event: PageLifecycleEvent = { ...change, timestamp: Date.now() };
    this.#history = [...this.#history, event].slice(-HISTORY_LENGTH);
    diagnosticsLog.lifecycle(event.type, event);
    for (const listener of [...this.#listeners]) {
      try {
        listener(event);
      } catch (error) {
        console.error("[pageLifecycle] listener threw", event, error);
        telemetry.withScope((scope) => {
          scope.setTag("source", "pageLifecycle");
          scope.setExtra("event", event);
          telemetry.captureException(error);
        });
      }
    }
  }
}

/** Started by the root of each window. */
export const pageLifecycle = new PageLifecycle();

/** True right after the user came back to a page that lay in the background for a while. */
export function isReturnFromBackground(now = Date.now(), thresholdMs = BACKGROUND_MS): boolean {
  const last = pageLifecycle.getLastEvent();
  if (!last || now - last.timestamp > RETURN_FRESHNESS_MS) return false;
  return (
    last.type === "bfcache_restore" || (last.type === "visibility_visible" && last.hiddenForMs > thresholdMs)
  );
}
