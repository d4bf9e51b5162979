import { streamSubtopic, streamTopic } from "@/shared/lib/addresses/topics";
import type { TopicHandler } from "@/shared/lib/realtime/topicEvents";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { id, memberId, record } from "@/shared/lib/wire/record";

const STATUS_EVENTS = new Set(["status_added", "status_updated", "status_removed"]);
export const isStreamStatusEvent = (event: string) => STATUS_EVENTS.has(event);

const MEMBERSHIP_EVENTS = new Set(["stream_owner_changed", "stream_member_removed"]);
export const isStreamMembershipEvent = (event: string) => MEMBERSHIP_EVENTS.has(event);

export const parseStreamOwnerChanged = record({
  streamId: id("stream_id"),
  ownerId: memberId("owner_id"),
  previousOwnerId: memberId("previous_owner_id").orNull,
});

interface StreamTopicsOptions {
  teamId?: string | null;
  token?: string | null;
  streamId?: string | null;
  /** What the page shows: the stream's chats, its board. */
  subtype: "chat" | "kanban";
  enabled?: boolean;
  onMessage: TopicHandler;
}

/** Keeps a stream's own topic and that of one of its pages joined. */
export function useStreamTopics({
  teamId,
  token,
  streamId,
  subtype,
  enabled = true,
  onMessage,
}: StreamTopicsOptions) {
  const baseTopic = streamTopic(streamId);
  const pageTopic = streamSubtopic(streamId, subtype);
  const isReady = enabled && Boolean(teamId && token && baseTopic);
  const shared = { teamId: teamId ?? "", token, enabled: isReady, onMessage };
  const base = useTeamSocketTopic({ ...shared, topic: baseTopic });
  const page = useTeamSocketTopic({ ...shared, topic: pageTopic });
  return {
    error: base.error ?? page.error,
    isTopicReady: base.isTopicReady || page.isTopicReady,
    /** Grows when a topic was joined again, so that events may have been missed. */
    rejoinVersion: rejoinsOf(base) + rejoinsOf(page),
    topics: [baseTopic, pageTopic].filter((topic) => topic !== null),
  };
}

const rejoinsOf = ({ joinCount }: { joinCount: number }) => Math.max(0, joinCount - 1);
