import { draftTold } from "@/entities/drafts/hearDrafts";
import { offerLostDraft } from "@/entities/drafts/offerDraft";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { streamDeckCache } from "@/entities/streams/deckCache";
import { streamPinnedThreadsCache } from "@/entities/streams/pinned";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseUserConversationEvent } from "@/entities/team-overview/conversationState";
import { readThreadIdList } from "@/entities/team-overview/payloads";
import { normalizeOverviewGuestThread } from "@/entities/team-overview/records";
import { isComposerActive } from "@/entities/threads/activeComposers";
import { threadDetailsCache } from "@/entities/threads/cache";
import { renameRecentThread } from "@/features/recent-surfaces/renameRecentThread";
import { NO_HURRY, refetched } from "@/shared/lib/query/refetchSoon";
import { asRecord } from "@/shared/lib/wire/fields";
import { id, record } from "@/shared/lib/wire/record";
import type { UserTopic } from "./userTopic";

/** Some of these events name only one of them. */
const parsePlace = record({ threadId: id("thread_id", "id").orNull, streamId: id("stream_id").orNull });
const parseThreadId = record({ id: id("id") });

/** The viewer joined or left a thread. */
export function ownThreadsChanged({ client, teamId }: UserTopic, payload: unknown): void {
  const { streamId, threadId } = parsePlace(payload) ?? {};
  if (streamId) boardThreadsCache.refetchStreamSoon(client, { teamId, streamId });
  if (threadId) threadDetailsCache.refetchSoon(client, { teamId, threadId });
}

/** Only a message tells it, and not the new name. */
export async function threadRenamed(
  { client, teamId }: UserTopic,
  threadId: string,
  streamId: string | null,
): Promise<void> {
  streamDeckCache.refetchThreadSoon(client, { teamId, threadId });
  streamPinnedThreadsCache.refetchThreadSoon(client, teamId, threadId);
  if (streamId) boardThreadsCache.refetchStreamSoon(client, { teamId, streamId });
  await refetched(client, teamOverviewCache.keys.snapshot({ teamId }), NO_HURRY);
  // Before, the overview would have brought the old name back.
  await renameRecentThread(teamId, threadId, streamId);
}

/** What the viewer did to a conversation on another device; ignores all other events. */
export function conversationStateChanged(topic: UserTopic, event: string, payload: unknown): void {
  const change = parseUserConversationEvent(event, payload);
  if (!change) return;
  const { client, teamId } = topic;
  const { threadId, streamId, patch, notificationsType: type, mayAddRow } = change;
  const { draft, mutedUntil } = patch;
  if (draft !== undefined && threadId) {
    const kind = streamId ? "thread" : "chat";
    draftTold(teamId, { kind, id: threadId, streamId }, draft, topic.replay);
  }
  const isFound = teamOverviewCache.applyEvent(client, topic, () =>
    teamOverviewCache.patchConversationState(client, topic, change, patch),
  );
  if (threadId && (type !== undefined || mutedUntil !== undefined)) {
    threadDetailsCache.patchDetailsNotifications(client, { teamId, threadId }, { type, mutedUntil });
  }
  if (!threadId && streamId && type !== undefined) {
    threadDetailsCache.applyStreamLevel(client, teamId, streamId, type);
  }
  if ((!isFound && mayAddRow) || type !== undefined) teamOverviewCache.refetchSoon(client, topic);
}

export function guestThreadAdded(topic: UserTopic, payload: unknown): void {
  const { client } = topic;
  const thread = normalizeOverviewGuestThread(asRecord(payload)?.thread);
  if (thread) {
    teamOverviewCache.applyEvent(client, topic, () =>
      teamOverviewCache.upsertGuestThread(client, topic, thread),
    );
  } else teamOverviewCache.refetchSoon(client, topic);
}

export function guestThreadUpdated(topic: UserTopic, payload: unknown): void {
  guestThreadAdded(topic, payload);
  const { client, teamId } = topic;
  const threadId = parseThreadId(asRecord(payload)?.thread)?.id;
  if (threadId) threadDetailsCache.refetchSoon(client, { teamId, threadId });
}

export function guestThreadRemoved({ client, teamId }: UserTopic, payload: unknown): void {
  const threadId = parsePlace(payload)?.threadId;
  if (!threadId) {
    teamOverviewCache.refetchSoon(client, { teamId });
    return;
  }
  // Its page closes with its row.
  if (isComposerActive(threadId)) offerLostDraft(teamId, threadId);
  const team = { teamId };
  teamOverviewCache.applyEvent(client, team, () =>
    teamOverviewCache.removeGuestThreads(client, team, [threadId]),
  );
  threadDetailsCache.refetchSoon(client, { teamId, threadId });
}

/** The viewer is in their stream now, which lists them. */
export function guestThreadsCollapsed({ client, teamId }: UserTopic, payload: unknown): void {
  const team = { teamId };
  const threadIds = readThreadIdList(payload);
  teamOverviewCache.applyEvent(client, team, () =>
    teamOverviewCache.removeGuestThreads(client, team, threadIds),
  );
  teamOverviewCache.refetchSoon(client, team);
  const streamId = parsePlace(payload)?.streamId;
  if (streamId) boardThreadsCache.refetchStreamSoon(client, { teamId, streamId });
}
