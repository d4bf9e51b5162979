import type { Json, Thread } from "./records.ts";
import { visibleMessages } from "./rights.ts";
import { listedMessageView } from "./views/messages.ts";
import type { World } from "./world.ts";

const FARTHEST = 2000;
const DELETIONS_KEPT_MS = 30 * 86_400_000;

/** What has come and gone since somebody last looked; too much of it is not told at all. */
export function differenceView(
  world: World,
  thread: Thread,
  userId: string,
  since: { after: number } | { cursor: string },
  limit: number,
): Json | null {
  const isFirst = "after" in since;
  const after = isFirst ? since.after : Number(/^since\.(\d+)$/.exec(since.cursor)?.[1] ?? Number.NaN);
  if (!Number.isInteger(after)) return null;
  const visible = visibleMessages(world, thread, userId);
  const head = visible.at(-1)?.sequence ?? 0;
  const missed = visible.filter(({ sequence }) => sequence > after);
  if (isFirst && head - after > FARTHEST) {
    return { messages: [], head_sequence: head, too_far_behind: true, next_cursor: null };
  }
  const page = missed.slice(0, limit);
  const oldestDeletion = world.clock.now() - DELETIONS_KEPT_MS;
  const from = Math.max(after, thread.historyFrom.get(userId)?.sequence ?? 0);
  const deleted = thread.log.removed.filter(({ at, sequence }) => at > oldestDeletion && sequence > from);
  return {
    messages: [
      ...page.map((message) => listedMessageView(world, thread, message)),
      ...(isFirst ? deleted.map(({ id, sequence }) => ({ id, sequence, deleted: true })) : []),
    ],
    head_sequence: head,
    too_far_behind: false,
    next_cursor: missed.length > limit ? `since.${page.at(-1)?.sequence}` : null,
  };
}
