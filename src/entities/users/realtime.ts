import { PRESENCE_TOPIC_PREFIX } from "@/shared/lib/addresses/topics";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { asRecord } from "@/shared/lib/wire/fields";
import { flag, record, text } from "@/shared/lib/wire/record";
import { isUuid, normalizeWireId } from "@/shared/lib/wire/wireId";
import { lastSeenFields } from "./lastSeen";
import { usePresenceStore } from "./presenceStore";

const parsePresence = record({ id: text("id").optional, isOnline: flag("is_online"), ...lastSeenFields });

/** Only people with a uuid have one. */
export function presenceTopicOf(userId: unknown): string | null {
  const id = normalizeWireId(userId);
  return id && isUuid(id) ? PRESENCE_TOPIC_PREFIX + id : null;
}

/** Follows one person live, where the workspace tells who is online at all. */
export function useUserPresenceSubscription(teamId: string | null | undefined, userId: unknown): void {
  const token = useTeamTokenQuery(teamId ?? undefined).data;
  const isPresenceKnown = usePresenceStore(({ lastSeen }) => lastSeen.size > 0);
  const topic = presenceTopicOf(userId);
  useTeamSocketTopic({
    teamId: teamId ?? "",
    token,
    topic,
    traits: { isToldByJoin: true },
    enabled: Boolean(topic) && isPresenceKnown,
    onMessage: (event) => applyPresenceEvent(event, userId),
  });
}

export function applyPresenceEvent({ event, payload }: TopicEvent, userId: unknown): void {
  // The answer to the join already says it.
  const isReply = event.startsWith("chan_reply_");
  if (!isReply && event !== "user_presence_updated") return;
  const response = isReply && asRecord(asRecord(payload)?.response);
  const presence = parsePresence(response || payload);
  if (presence) usePresenceStore.getState().applyUserPresence(presence.id ?? userId, presence);
}
