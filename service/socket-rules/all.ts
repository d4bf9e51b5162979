import type { TopicRule } from "../socket/topic.ts";

export const topicRules: TopicRule[] = [];
