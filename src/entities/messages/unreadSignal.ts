import { normalizeWireId } from "@/shared/lib/wire/wireId";

type Listener = (threadId: string, messageId: string | null) => void;

const listeners = new Set<Listener>();

/** Says that a thread has something unread, so that its open screen can look whether it missed it. */
export function emitThreadUnreadSignal(threadId: unknown, messageId?: unknown): void {
  const thread = normalizeWireId(threadId);
  if (!thread) return;
  const message = typeof messageId === "string" && messageId ? messageId : null;
  for (const listener of [...listeners]) listener(thread, message);
}

export function onThreadUnreadSignal(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}
