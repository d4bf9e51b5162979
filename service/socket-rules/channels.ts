import { ringWhileWatched } from "../data/changes/channels.ts";
import { usesChannel } from "../data/views/channels.ts";
import { PushRefusal, type TopicRule } from "../socket/topic.ts";

export const channelTopicRules: TopicRule[] = [
  {
    topic: "team:channels:{channel}:messages",
    join({ world, userId, params }) {
      const channel = world.channels.get(params.channel ?? "");
      if (!channel) throw new PushRefusal("invalid_id");
      if (!usesChannel(world, channel, userId)) throw new PushRefusal("access_denied");
      ringWhileWatched(world, channel, userId);
    },
  },
];
