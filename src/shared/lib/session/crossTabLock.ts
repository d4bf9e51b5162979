import { createAbortError, sleepWithSignal, throwIfAborted } from "../async/abort";
import { readLocal, removeLocal } from "../storage/localStore";

export interface LockOptions {
  /** After this time the lock's holder counts as frozen or crashed, and the lock is taken from it. */
  timeoutMs?: number;
  /** Ends the waiting, not the work. */
  signal?: AbortSignal;
}

const TAKE_OVER_AFTER_MS = 5000;
const POLL_MS = 200;

/** Runs the work while no other tab runs its own under this name. */
export async function withCrossTabLock<T>(
  name: string,
  work: () => Promise<T>,
  { timeoutMs = 15_000, signal }: LockOptions = {},
): Promise<T> {
  throwIfAborted(signal);
  return navigator.locks
    ? withNamedLock(navigator.locks, name, work, timeoutMs + TAKE_OVER_AFTER_MS, signal)
    : withStoredLock(`__crossTabLock:${name}`, work, timeoutMs, signal);
}

function withNamedLock<T>(
  locks: LockManager,
  name: string,
  work: () => Promise<T>,
  takeOverAfterMs: number,
  signal?: AbortSignal,
): Promise<T> {
  return new Promise((resolve, reject) => {
    const waiting = new AbortController();
    const stopWaiting = () => {
      clearTimeout(takeOver);
      signal?.removeEventListener("abort", onAbort);
      waiting.abort();
    };
    const onAbort = () => {
      stopWaiting();
      reject(createAbortError());
    };
    // The caller gets the work's own result: the request rejects when the lock is taken over, while the work goes on.
    const hold = async () => {
      if (waiting.signal.aborted) return;
      stopWaiting();
      try {
        resolve(await work());
      } catch (error) {
        reject(error);
      }
    };
    const onRefused = (error: unknown) => {
      if (waiting.signal.aborted) return;
      stopWaiting();
      reject(error);
    };
    const takeOver = setTimeout(() => {
      locks.request(name, { steal: true }, hold).catch(onRefused);
    }, takeOverAfterMs);
    signal?.addEventListener("abort", onAbort);
    locks.request(name, { signal: waiting.signal }, hold).catch(onRefused);
  });
}

/** For browsers without named locks: a record that tabs read back after writing it. */
async function withStoredLock<T>(
  key: string,
  work: () => Promise<T>,
  timeoutMs: number,
  signal?: AbortSignal,
): Promise<T> {
  const owner = Math.random().toString(36).slice(2, 10).padEnd(8, "0");
  const release = () => {
    if (readLocal(key)?.endsWith(`:${owner}`)) removeLocal(key);
  };
  try {
    while (!tryToTake(key, owner, timeoutMs)) await sleepWithSignal(POLL_MS, signal);
  } catch (error) {
    throwIfAborted(signal);
    console.warn("[crossTabLock] localStorage unavailable, proceeding without lock:", error);
    return work();
  }
  return work().finally(release);
}

function tryToTake(key: string, owner: string, timeoutMs: number): boolean {
  const takenAt = Number(localStorage.getItem(key)?.split(":")[0]);
  if (takenAt > 0 && Math.abs(Date.now() - takenAt) < timeoutMs) return false;
  const value = `${Date.now()}:${owner}`;
  localStorage.setItem(key, value);
  return localStorage.getItem(key) === value;
}
