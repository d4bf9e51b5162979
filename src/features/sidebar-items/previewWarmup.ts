/*
 * Looks up last messages and mentions for sidebar rows in the background and writes them into the
 * conversation rows. Both hooks reduce their input to a signature, and a changed signature starts
 * `runOnce`, which drops what `asked` already holds and passes the rest to `refreshChat` or
 * `refreshStream`. `bumpPreviewResync` raises a count that callers read through
 * `usePreviewResyncCount` and can use as the `ts` of a candidate, which makes it due again. The
 * reset step replaces `asked`, and a run that still holds the old map stops.
 */
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { create } from "zustand";
import { conversationKey } from "@/entities/conversations/key";
import { readConversation, streamRowId, tellConversation } from "@/entities/conversations/rows";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { getThreadMessages } from "@/entities/messages/api";
import { parseThreadMessage } from "@/entities/messages/records";
import { getStreamThreadsForTeam } from "@/entities/streams/api";
import { hasUnreadMention } from "@/entities/team-overview/messagePreview";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { parseList } from "@/shared/lib/wire/fields";
import { type AnyPersonId, asTeamId, toThreadId } from "@/shared/lib/wire/ids";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { lastMessageAmong, lastMessageOfRow, tellLoaded } from "./lastMessage";

/** A chat whose row may be out of date, and the time for which that holds: a later one asks again. */
export interface PreviewRefreshCandidate {
  id: string;
  /** No preview at all, one older than the chat's activity, or unread messages that may mention the viewer. */
  reason: "preview" | "lag" | "mention";
  /**
   * Compared with the value kept in `asked`; it need not be a clock time, as any number that grows
   * will do.
   */
  ts: number;
  /**
   * A cached message at least this recent spares the request.
   */
  activityTs: number;
  unreadCount: number;
}

const MAX_PER_RUN = 12;
const MESSAGES_TO_READ = 20;

/** What was asked for already, with its time. A new map after a sign-out also ends the runs of before. */
let asked = new Map<string, number>();

const useResyncCounts = create<Readonly<Record<string, number>>>()(() => ({}));
const teamKeyOf = (teamId: string) => normalizeWireId(teamId) ?? teamId;

registerResetStep(() => {
  asked = new Map();
  // `true` replaces the state; merging an empty object would keep the old counts.
  useResyncCounts.setState({}, true);
});

/** After a gap in the live events every row that may be affected is looked at once more. */
export function bumpPreviewResync(teamId: string): void {
  const key = teamKeyOf(teamId);
  // Zustand merges this into the state, so the counts of other teams stay.
  useResyncCounts.setState((counts) => ({ [key]: (counts[key] ?? 0) + 1 }));
}

export const usePreviewResyncCount = (teamId: string | null | undefined): number =>
  useResyncCounts((counts) => (teamId ? (counts[teamKeyOf(teamId)] ?? 0) : 0));

export function useChatPreviewsWarmup(
  teamId: string | null | undefined,
  candidates: readonly PreviewRefreshCandidate[],
): void {
  const client = useQueryClient();
  const viewerId = useViewerUuid();
  const memberId = useViewerIn(teamId);
  // The array may be new at each render, so its content is compared as text: a chat gives
  // "c0@lag@100@0@0".
  const signature = candidates
    .map(({ id, reason, ts, unreadCount, activityTs }) => [id, reason, ts, unreadCount, activityTs].join("@"))
    .join(",");
  // Reads the candidates and ids of the latest render without making them reasons to run again.
  const warmUp = useEffectEvent((teamId: string) =>
    runOnce(teamId, candidates, (candidate, isCurrent) =>
      refreshChat({ client, teamId, candidate, viewerIds: [viewerId, memberId], isCurrent }),
    ),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the signature says when the candidates differ
  useEffect(() => {
    if (teamId) void warmUp(teamId);
  }, [signature, teamId, viewerId]);
}

export function useStreamPreviewsWarmup(
  teamId: string | null | undefined,
  streamIds: readonly string[],
  enabled: boolean,
): void {
  const signature = streamIds.join(",");
  useEffect(() => {
    // An empty signature has to stop here, since splitting it would give one stream with an empty
    // id.
    if (!enabled || !teamId || !signature) return;
    // With `ts` 0 a stream is due once: nothing noted counts as minus infinity, and after that 0
    // is not below 0. A failure or a reset makes it due again.
    const streams = signature.split(",").map((id) => ({ id, reason: "stream", ts: 0 }));
    void runOnce(teamId, streams, ({ id }, isCurrent) => refreshStream(teamId, id, isCurrent));
  }, [signature, teamId, enabled]);
}

/** One after another, so that rows off the screen never stand in the way of what the viewer opens. */
async function runOnce<Candidate extends { id: string; reason: string; ts: number }>(
  teamId: string,
  candidates: readonly Candidate[],
  refresh: (candidate: Candidate, isCurrent: () => boolean) => Promise<void>,
): Promise<void> {
  const memory = asked;
  const isCurrent = () => memory === asked;
  const keyOf = ({ id, reason }: Candidate) => `${teamKeyOf(teamId)}:${reason}:${id}`;
  // What lies beyond the limit is not marked: of 20 due chats 12 are taken, and the other 8 remain
  // due for a later run.
  const due = candidates
    .filter((candidate) => (memory.get(keyOf(candidate)) ?? Number.NEGATIVE_INFINITY) < candidate.ts)
    .slice(0, MAX_PER_RUN);
  // All are marked before the first wait, so a run that starts meanwhile does not ask for them
  // too.
  for (const candidate of due) memory.set(keyOf(candidate), candidate.ts);
  for (const candidate of due) {
    if (!isCurrent()) return;
    try {
      await refresh(candidate, isCurrent);
    } catch {
      // The next change of the list tries again.
      if (memory.get(keyOf(candidate)) === candidate.ts) memory.delete(keyOf(candidate));
    }
  }
}

async function refreshChat({
  client,
  teamId,
  candidate: { id, reason, activityTs, unreadCount },
  viewerIds,
  isCurrent,
}: {
  client: QueryClient;
  teamId: string;
  candidate: PreviewRefreshCandidate;
  viewerIds: readonly (AnyPersonId | null | undefined)[];
  isCurrent: () => boolean;
}): Promise<void> {
  const key = conversationKey(teamId, id);
  // A mention can't be settled by the last message alone, so that reason goes straight to the
  // request.
  if (reason !== "mention") {
    const thread = { teamId: asTeamId(teamId), threadId: toThreadId(id) };
    const known = lastMessageAmong(
      threadMessagesCache.getThreadMessagesData(client, thread)?.pages.flat() ?? [],
    );
    if (known && known.at >= activityTs) return tellLoaded(key, known);
  }
  const rows = await getThreadMessages(
    teamId,
    id,
    { limit: MESSAGES_TO_READ },
    { resource: chatResourceKind() },
  );
  // The answer may arrive after a sign-out and must not fill the rows of the next session.
  if (!isCurrent()) return;
  const messages = parseList(rows, (row) => parseThreadMessage(row, id));
  const latest = lastMessageAmong(messages);
  if (latest) tellLoaded(key, latest);
  if (!hasUnreadMention(messages, unreadCount, viewerIds)) return;
  // Raises the count to at least one and never lowers it: 0 becomes 1, 3 stays 3.
  tellConversation(key, { is: "counted", mentions: Math.max(1, readConversation(key).mentions) });
}

async function refreshStream(teamId: string, streamId: string, isCurrent: () => boolean): Promise<void> {
  const { data } = await getStreamThreadsForTeam(teamId, streamId, {
    limit: 1,
    sort_field: "last_message_date",
    sort_type: "DESC",
  });
  // A stream without threads gives undefined here, and its row is left as it was.
  const message = data.threads[0]?.lastMessage;
  const last = message && lastMessageOfRow(message);
  if (last && isCurrent()) tellLoaded(conversationKey(teamId, streamRowId(streamId)), last);
}
