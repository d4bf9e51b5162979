import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { Counts } from "./applyNews";

/**
 * The threads that are being read on screen at their newest messages. The service still counts those messages as
 * unread until it hears otherwise, so its counts for these threads are hidden.
 */
interface OpenThread {
  holders: number;
  streamId: string | null;
  linger?: ReturnType<typeof setTimeout>;
}

type CloseListener = (threadId: string, streamId: string | null, hadSuppression: boolean) => void;

/** A thread that is drawn anew or scrolled for a moment doesn't count as closed. */
const OPEN_THREAD_LINGER_MS = 600;

const openThreads = new Map<string, OpenThread>();
const suppressed = new Set<string>();
const closeListeners = new Set<CloseListener>();

const keyOf = (threadId: unknown) => normalizeWireId(threadId) ?? "";

export function registerOpenThread(threadId: unknown, streamId?: unknown): () => void {
  if (!threadId) return () => {};
  const key = keyOf(threadId);
  const open = openThreads.get(key) ?? { holders: 0, streamId: normalizeWireId(streamId) };
  clearTimeout(open.linger);
  open.holders += 1;
  openThreads.set(key, open);

  let isHeld = true;
  return () => {
    if (!isHeld) return;
    isHeld = false;
    open.holders -= 1;
    if (open.holders === 0) open.linger = setTimeout(() => closeOpenThreadNow(key), OPEN_THREAD_LINGER_MS);
  };
}

/** For a thread that has left the screen for good; one that somebody still holds stays open. */
export function closeOpenThreadNow(threadId: unknown): void {
  const key = keyOf(threadId);
  const open = openThreads.get(key);
  if (!open || open.holders > 0) return;
  clearTimeout(open.linger);
  openThreads.delete(key);
  const hadSuppression = suppressed.delete(key);
  for (const listener of [...closeListeners]) listener(key, open.streamId, hadSuppression);
}

export function isThreadOpen(threadId: unknown): boolean {
  return openThreads.has(keyOf(threadId));
}

export function isStreamThreadOpen(streamId: unknown): boolean {
  const id = normalizeWireId(streamId);
  return id !== null && [...openThreads.values()].some((open) => open.streamId === id);
}

/** What the service counts in a thread, without what the viewer is looking at. */
export function suppressOpenThreadUnread<Counted extends Counts>(threadId: string, counts: Counted): Counted {
  if (counts.unread === 0 || !isThreadOpen(threadId)) return counts;
  suppressed.add(keyOf(threadId));
  return { ...counts, unread: 0, mentions: 0 };
}

export function unmarkUnreadSuppressed(threadId: unknown): void {
  suppressed.delete(keyOf(threadId));
}

/** After a close with `hadSuppression` the counts must be loaded again. */
export function onOpenThreadClosed(listener: CloseListener): () => void {
  closeListeners.add(listener);
  return () => {
    closeListeners.delete(listener);
  };
}
