import type { Json, Relation, RelationSide, Thread } from "../records.ts";
import { seesThread, streamOfViewer } from "../rights.ts";
import type { World } from "../world.ts";
import { threadTitle } from "./chats.ts";

function sideView(world: World, side: RelationSide, userId: string): Json {
  const thread = world.threads.get(side.threadId);
  const accessible = thread !== undefined && seesThread(world, thread, userId);
  const title = accessible ? threadTitle(world, thread, userId) : null;
  const stream = accessible
    ? (streamOfViewer(world, thread, userId) ?? world.streams.get(side.streamId ?? ""))
    : undefined;
  const bridge = world.bridges.get(side.bridgeId ?? "");
  return {
    type: side.type,
    thread_id: side.threadId,
    accessible,
    title,
    ...(stream && side.type === "stream_thread" ? { stream: { id: stream.id, name: stream.title } } : {}),
    ...(accessible && side.type === "chat" ? { chat: { id: thread.id, name: title } } : {}),
    ...(accessible && bridge ? { bridge: { id: bridge.id, name: bridge.name } } : {}),
    ...(side.externalThreadId ? { external_thread_id: side.externalThreadId } : {}),
  };
}

export const relationView = (world: World, relation: Relation, userId: string): Json => ({
  id: relation.id,
  sides: relation.sides.map((side) => sideView(world, side, userId)),
  created_at: relation.createdAt,
});

/** The relations of a thread, newest first, each with its other side. */
const relationsWith = ({ relations }: World, { id }: Thread) =>
  [...relations.values()]
    .filter(({ sides }) => sides.some(({ threadId }) => threadId === id))
    .sort((a, b) => b.createdAt - a.createdAt)
    .map((relation) => ({
      relation,
      other: relation.sides[0].threadId === id ? relation.sides[1] : relation.sides[0],
    }));

export const relationsOf = (world: World, thread: Thread, userId: string): Json[] =>
  relationsWith(world, thread).map(({ relation: { id, createdAt }, other }) => ({
    relation_id: id,
    created_at: createdAt,
    side: sideView(world, other, userId),
  }));

/** As a list of the chats themselves, where relations are no records of their own. */
export const relatedThreadsOf = (world: World, thread: Thread, userId: string): Json[] => [
  ...thread.channelThreads.flatMap(({ channelId, threadId }) => {
    const channel = world.channels.get(channelId);
    const title = channel?.threads.get(threadId)?.title;
    return channel
      ? [{ id: threadId, title, accessible: true, channel: { id: channel.id, name: channel.name } }]
      : [];
  }),
  ...relationsWith(world, thread).map(({ other }) => {
    const { accessible, bridge, stream, thread_id, title } = sideView(world, other, userId);
    const { id, name } = (stream ?? {}) as Json;
    return {
      id: thread_id,
      title,
      accessible,
      ...(id ? { stream: { id, name, title: name } } : {}),
      ...(bridge ? { bridge } : {}),
    };
  }),
];
