import { whenIdle } from "../async/whenIdle";
import { readLocalJson, removeLocal } from "./localStore";

/** What zustand's `persist` asks of a storage. */
export interface JsonStorage<Value> {
  getItem(key: string): Value | null;
  setItem(key: string, value: Value): void;
  removeItem(key: string): void;
}

const drops = new Set<() => void>();
const flushes = new Set<() => void>();

/** For stores that write late in a way of their own. */
export const onDropPendingWrites = (drop: () => void): unknown => drops.add(drop);

/**
 * Keeps stores that change with every key press or message off the disk: one write for each window of time, when the
 * browser has nothing else to do, and at once when the page is hidden.
 */
export function debouncedJsonStorage<Value>(delayMs: number, onWritten?: () => void): JsonStorage<Value> {
  const pending = new Map<string, Value>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isListening = false;

  const flush = () => {
    clearTimeout(timer);
    timer = undefined;
    for (const [key, value] of pending) {
      try {
        localStorage.setItem(key, JSON.stringify(value));
        onWritten?.();
      } catch (error) {
        console.warn(`debouncedJsonStorage: не удалось записать ${key}`, error);
      }
    }
    pending.clear();
  };

  const flushBeforeLeaving = () => {
    if (isListening || typeof document === "undefined") return;
    isListening = true;
    document.addEventListener("visibilitychange", () => {
      if (document.visibilityState === "hidden") flush();
    });
    window.addEventListener("pagehide", flush);
  };

  flushes.add(flush);
  drops.add(() => {
    clearTimeout(timer);
    timer = undefined;
    pending.clear();
  });

  return {
    getItem: (key) => pending.get(key) ?? (readLocalJson(key) as Value | null),
    setItem(key, value) {
      flushBeforeLeaving();
      pending.set(key, value);
      timer ??= setTimeout(() => whenIdle(flush), delayMs);
    },
    removeItem(key) {
      pending.delete(key);
      removeLocal(key);
    },
  };
}

/** For whoever reads the storage past these. */
export function writePendingNow(): void {
  for (const flush of flushes) flush();
}

/** For an account switch: nothing that the old account typed may land after its data was wiped. */
export function dropPendingDebouncedWrites(): void {
  for (const drop of drops) drop();
}
