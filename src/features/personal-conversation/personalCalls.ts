import { useEffect } from "react";
import {
  endCall,
  getCallEntry,
  isLocallyEnded,
  noteCallsListed,
  setCallParticipants,
  startCall,
} from "@/entities/calls/changes";
import { readCallRoster } from "@/entities/calls/rosters";
import { type CallEntry, useCallStore } from "@/entities/calls/store";
import { fetchPersonalCall } from "@/entities/personal-chats/api";
import {
  isPersonalThreadKey,
  PERSONAL_SPACE,
  personalChatIdOf,
  personalThreadKey,
} from "@/entities/personal-chats/threadKey";
import { viewerIn } from "@/entities/team-overview/viewerIn";
import { createCallEventHandler } from "@/features/call-feeds/createCallEventHandler";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { asRecord } from "@/shared/lib/wire/fields";

/** The service numbers these chats by itself; the calls of all conversations stand side by side. */
export function applyPersonalCallEvent(
  chatId: string,
  { event, payload }: Pick<TopicEvent, "event" | "payload">,
): void {
  const threadId = personalThreadKey(chatId);
  const handle = createCallEventHandler({ threadId, domain: "global" });
  // Nobody lists these calls. But who comes into one, and so stands last there, hasn't been there all along.
  const newcomer = /^call_(started|user_joined)$/.test(event) && readCallRoster(payload, "global").at(-1);
  if (newcomer && isIdentityOfUser(newcomer.id, viewerIn(PERSONAL_SPACE))) noteCallsListed(threadId);
  handle({ event, payload: { ...asRecord(payload), thread_id: threadId } });
}

/**
 * Finds out whether somebody calls in the open chat: as soon as its events are heard, and when the page may have missed
 * some.
 */
export function usePersonalCallRoster(chatId: string, joinCount: number): void {
  useEffect(() => {
    if (joinCount === 0) return;
    const watching = new AbortController();
    const { signal } = watching;
    const look = () => {
      if (document.visibilityState === "visible") void checkCall(chatId, signal).catch(() => {});
    };
    look();
    for (const sign of ["focus", "online"]) window.addEventListener(sign, look, { signal });
    document.addEventListener("visibilitychange", look, { signal });
    return () => watching.abort();
  }, [chatId, joinCount]);
}

/** After a break some of the calls that lists show may be over. */
export function recheckPersonalCalls(): void {
  for (const { threadId } of Object.values(useCallStore.getState().calls)) {
    if (isPersonalThreadKey(threadId)) void checkCall(personalChatIdOf(threadId)).catch(() => {});
  }
}

/** This browser sees for itself who is there. */
const isSeen = (call: CallEntry | undefined) =>
  Boolean(call?.isConnected || call?.pendingJoin || call?.hasWindowRoster);

export async function checkCall(chatId: string, signal?: AbortSignal): Promise<void> {
  const place = { threadId: personalThreadKey(chatId) };
  const before = getCallEntry(place);
  if (isSeen(before)) return;
  const participants = readCallRoster(await fetchPersonalCall(chatId, { signal }), "global");
  // What an event has told meanwhile is newer.
  if (signal?.aborted || getCallEntry(place) !== before || isLocallyEnded(place)) return;
  if (participants.length === 0) endCall(place);
  else {
    startCall({ ...place, participants, domain: "global" });
    setCallParticipants(place, participants);
  }
}
