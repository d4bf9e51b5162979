import type { Call } from "../calls.ts";
import type { Json, Thread } from "../records.ts";
import { seesThread } from "../rights.ts";
import { rosterView } from "../views/calls.ts";
import type { World } from "../world.ts";

/** The thread's own topics, each with the stream under which it is opened. */
function topicsOf({ id, outside, placements, type }: Thread): [topic: string, streamId: string | null][] {
  const own = `team:thread:${id}`;
  if (outside) return [[own, null]];
  if (type !== "STREAM_THREAD") {
    return [
      [`chats:thread:${id}`, null],
      [own, null],
    ];
  }
  return [
    ...placements.map(({ streamId }): [string, string] => [`team:stream:${streamId}:thread:${id}`, streamId]),
    [own, placements[0]?.streamId ?? null],
  ];
}

/** First to those who have the conversation open, then with the same number to the lists in which it stands. */
export function tellCall(world: World, call: Call, event: string, payload: Json): void {
  const { publisher } = world;
  const { thread } = call;
  call.seq += 1;
  const told = (streamId: string | null) => ({
    ...payload,
    thread_id: thread.id,
    stream_id: streamId,
    call_id: call.id,
    call_seq: call.seq,
  });
  for (const [topic, streamId] of topicsOf(thread)) publisher.announce(topic, event, told(streamId));
  if (thread.type.endsWith("_CHAT")) {
    for (const id of thread.userIds) publisher.tell(id, "chats:user", event, told(null));
  }
  for (const { streamId } of thread.placements) {
    publisher.announce(`team:stream:${streamId}`, event, told(streamId), (id) =>
      seesThread(world, thread, id),
    );
  }
}

export const tellRoster = (world: World, call: Call, event: string, payload: Json = {}): void =>
  tellCall(world, call, event, { ...payload, ...rosterView(call) });

/** What browsers see in the media room must not come before the news that explains it. */
export function afterNews(run: () => void): void {
  setImmediate(run);
}
