import type { TopicRule } from "../socket/topic.ts";
import { bridgeTopicRules } from "./bridges.ts";
import { channelTopicRules } from "./channels.ts";
import { personalTopicRules } from "./personal.ts";
import { streamTopicRules } from "./streams.ts";
import { threadTopicRules } from "./threads.ts";
import { userTopicRules } from "./users.ts";

export const topicRules: TopicRule[] = [
  ...userTopicRules,
  ...streamTopicRules,
  ...threadTopicRules,
  ...personalTopicRules,
  ...bridgeTopicRules,
  ...channelTopicRules,
];
