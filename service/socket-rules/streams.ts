import { streamCallsView } from "../data/views/calls.ts";
import { PushRefusal, type TopicCall, type TopicRule } from "../socket/topic.ts";

function join({ world, userId, params }: TopicCall) {
  const stream = world.streams.get(params.stream ?? "");
  if (!stream) throw new PushRefusal("invalid_id");
  if (!stream.userIds.includes(userId)) throw new PushRefusal("access_denied");
}

export const streamTopicRules: TopicRule[] = [
  {
    topic: "team:stream:{stream}",
    join,
    afterJoin: ({ params, userId, world }) => [
      { event: "call_states_snapshot", payload: streamCallsView(world, params.stream ?? "", userId) },
    ],
  },
  { topic: "team:stream:{stream}:chat", join },
  { topic: "team:stream:{stream}:kanban", join },
  { topic: "team:stream:{stream}:info", join },
];
