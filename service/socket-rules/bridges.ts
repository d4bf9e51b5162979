import { callView } from "../data/changes/bridges.ts";
import { readThread } from "../data/changes/readThread.ts";
import type { Bridge } from "../data/records.ts";
import { bridgesOf } from "../data/views/bridges.ts";
import { channelCallView, usesChannel } from "../data/views/channels.ts";
import { type PushHandler, PushRefusal, type TopicCall, type TopicRule } from "../socket/topic.ts";
import { joinThread } from "./threads.ts";

function bridgeOf({ world, userId, params }: TopicCall): Bridge {
  const bridge = world.bridges.get(params.bridge ?? "");
  if (!bridge) throw new PushRefusal("invalid_id");
  if (!bridge.userIds.includes(userId)) throw new PushRefusal("access_denied");
  return bridge;
}

/** The dialog is the one in which the messages are. */
const readMessages: PushHandler = (call) => {
  const ids = Array.isArray(call.payload.ids) ? call.payload.ids.map(String) : [];
  for (const { thread } of bridgeOf(call).dialogs.values()) {
    const read = ids.flatMap((id) => thread.log.get(id)?.sequence ?? []);
    if (read.length > 0) readThread(call.world, thread, call.userId, Math.max(...read));
  }
};

export const bridgeTopicRules: TopicRule[] = [
  {
    topic: "team:bridges:{bridge}:messages",
    join: (call) => void bridgeOf(call),
    pushes: { message_read: readMessages },
  },
  { topic: "team:bridges:{bridge}:dialogs:{thread}", join: joinThread },
  {
    topic: "team:sip",
    afterJoin: ({ world, userId }) => {
      const dialogs = bridgesOf(world, userId).flatMap((bridge) => [...bridge.dialogs.values()]);
      const calls: unknown[] = dialogs.filter(({ call }) => call).map(callView);
      for (const channel of world.channels.values()) {
        if (!usesChannel(world, channel, userId)) continue;
        for (const thread of channel.threads.values())
          if (thread.call) calls.push(channelCallView(channel, thread));
      }
      return [{ event: "sip_call_states_snapshot", payload: { calls } }];
    },
  },
];
