import type { NotificationType, PlaceState, Stream, Thread, ThreadState } from "./records.ts";
import type { World } from "./world.ts";

const freshPlace = (): PlaceState => ({
  markedUnread: false,
  archivedAt: null,
  notificationType: null,
  mutedUntil: null,
});

/** A person's state of a thread, made when it is first changed. */
export function threadState(thread: Thread, userId: string): ThreadState {
  let state = thread.states.get(userId);
  if (!state) {
    state = { ...freshPlace(), reads: [], draft: null, unseenReactions: new Set() };
    thread.states.set(userId, state);
  }
  return state;
}

export function streamState(stream: Stream, userId: string): PlaceState {
  let state = stream.states.get(userId);
  if (!state) {
    state = freshPlace();
    stream.states.set(userId, state);
  }
  return state;
}

export const lastRead = (thread: Thread, userId: string): number =>
  thread.states.get(userId)?.reads.at(-1)?.sequence ?? thread.readBefore;

export function isMuted(state: PlaceState | undefined, now: number): boolean {
  return typeof state?.mutedUntil === "number" && state.mutedUntil > now;
}

/** What alerts of a thread a person gets when its own settings and those above it are put together. */
export function effectiveMode(
  world: World,
  thread: Thread,
  userId: string,
  stream: Stream | null,
): NotificationType {
  const own = thread.states.get(userId)?.notificationType;
  if (own) return own;
  if (stream) return stream.states.get(userId)?.notificationType ?? "PARTICIPATING";
  if (thread.type === "PERSONAL_CHAT") return world.personalNotifications.get(userId) ?? "ALL";
  return "ALL";
}
