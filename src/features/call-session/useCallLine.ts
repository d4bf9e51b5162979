/*
 * Subscribes to the realtime topic of one conversation, on the team socket or, for a personal
 * chat, on the global users' one, and turns its call events into rosters and notices. Both topic
 * hooks run at each render, and the kind of chat decides which of them speaks for the line. Their
 * latest state is copied into a small store, where the async openLine can wait for readiness that
 * React learns of only by rendering. The list of people lives in a ref, filled by a snapshot event
 * or by the request for a personal call, and is read through the line.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { createStore, type StoreApi } from "zustand";
import { setCallSurface } from "@/entities/calls/changes";
import { readCallRoster } from "@/entities/calls/rosters";
import { callKey, useCallStore } from "@/entities/calls/store";
import { fetchPersonalCall } from "@/entities/personal-chats/api";
import { isPersonalThreadKey, personalChatIdOf } from "@/entities/personal-chats/threadKey";
import { globalUsersThreadTopic } from "@/entities/personal-chats/topics";
import { createCallEventHandler } from "@/features/call-feeds/createCallEventHandler";
import { threadTopicFor } from "@/shared/lib/addresses/topics";
import { raceWithSignal, sleepWithSignal, withTimeout } from "@/shared/lib/async/abort";
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import { readAckReasonLower } from "@/shared/lib/realtime/pushResults";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { useGlobalUsersTopic } from "@/shared/lib/realtime/useGlobalUsersTopic";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { asRecord } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { type CallLine, CallSignalingError } from "./callLine";
import { type CalledPlace, callDomainOf, callPlaceOf } from "./callSession";
import { hearCallNotice, type NoticeListener } from "./hearCallNotice";
import { joinedCall } from "./JoinedCall";

/**
 * The longest wait for the topic in lineOf; after it the wait rejects with a timeout.
 */
const WAIT_MS = 15_000;
/** Nobody waits longer for his call because it isn't known who is there. */
const LIST_WAIT_MS = 2000;

interface LineOptions extends Partial<Omit<NoticeListener, "teamId">> {
  viewerId: MemberId | null;
  /** A guest's own. */
  token?: string;
  /** Of the region where the conversation is, when it isn't the page's own. */
  socketBase?: string;
}

/** Hears a conversation's own topic for its call, and speaks there. */
export function useCallLine(
  place: CalledPlace | null,
  { viewerId, token, socketBase, onServerDisconnect = () => {} }: LineOptions,
) {
  // Hooks can't be skipped, so without a place they run on empty ids, and both topics below are
  // null.
  const { teamId = "", threadId = "", streamId = null, kind } = place ?? {};
  const isPersonal = isPersonalThreadKey(threadId);
  // A personal chat has two names: its bare id in the topic and in requests, and threadId as the
  // key of the call store.
  const wireId = isPersonal ? personalChatIdOf(threadId) : threadId;

  // A ref and not state: a new list needs no render, and readListed sees it even through a line
  // made earlier.
  const listed = useRef<readonly CallParticipant[]>([]);
  function onMessage({ event, payload }: TopicEvent): void {
    if (!event.startsWith("call_")) return;
    const handle = createCallEventHandler({
      threadId,
      teamId,
      streamId: streamId ?? undefined,
      domain: callDomainOf(threadId),
      onRosterApplied(people) {
        // Only a snapshot replaces the list; a roster applied for another event goes just to the
        // joined call, if there is one.
        if (event === "call_states_snapshot") listed.current = people;
        joinedCall({ teamId, threadId })?.hearRoster(people);
      },
      onNotice: (notice) => hearCallNotice(notice, { teamId, viewerId, onServerDisconnect }),
    });
    // Elsewhere in the client a personal chat isn't called by its number alone.
    handle({ event, payload: isPersonal ? { ...asRecord(payload), thread_id: threadId } : payload });
  }

  // Selects a boolean, so changes inside the call don't render again, while a call that appears
  // anew has its surface set anew.
  const hasCall = useCallStore(({ calls }) => calls[callKey({ teamId, threadId })] !== undefined);
  useEffect(() => {
    if (hasCall) setCallSurface({ teamId, threadId }, kind);
  }, [hasCall, teamId, threadId, kind]);

  const teamToken = useTeamTokenQuery(token ? undefined : teamId || undefined).data;
  const teamTopic =
    place && !isPersonal ? threadTopicFor(callPlaceOf(place).resource ?? "thread", threadId, streamId) : null;
  const team = useTeamSocketTopic({
    // Guests have no workspace, but a connection of their own.
    teamId: token ? "guest" : teamId,
    socketBase: socketBase || undefined,
    topic: teamTopic,
    token: token ?? teamToken,
    enabled: teamTopic !== null,
    onMessage,
    traits: { isToldByJoin: true },
  });
  const personalTopic = place && isPersonal ? globalUsersThreadTopic(wireId) : null;
  const personal = useGlobalUsersTopic({ topic: personalTopic, accessToken: readAccessToken(), onMessage });

  // Both hooks have run by now; only the one for this kind of chat counts.
  const { isTopicReady: isReady, error, pushEvent } = isPersonal ? personal : team;
  const topic = personalTopic ?? teamTopic ?? "";
  // Keeps its identity until the topic, the id or pushEvent changes, so that the effect below
  // doesn't write to the store at each render.
  const line = useMemo<CallLine>(
    () => ({ topic, threadId: wireId, pushEvent, readListed: () => listed.current }),
    [topic, wireId, pushEvent],
  );
  const [store] = useState(() => createStore<LineState>(() => ({ line: null, error: null })));
  // A topic that is no longer ready takes the line away, so a later openLine waits again and
  // doesn't speak on the old one.
  useLayoutEffect(
    () => store.setState({ line: isReady ? line : null, error }),
    [store, isReady, line, error],
  );
  const openLine = async (signal: AbortSignal) => {
    // Whoever was listed for an earlier opening must not pass for present; a snapshot that comes
    // during the wait fills the list again.
    listed.current = [];
    // The topics of personal chats don't tell it.
    const asked = isPersonal && fetchPersonalCall(wireId, { signal }).catch(() => null);
    const opened = await lineOf(store, signal);
    // The request began before the wait for the line, so both run side by side, and once the line
    // is open the list gets 2000 ms more at most. For other than personal chats asked is false,
    // which settles the race at once. A failed request gives null, and then the list stays as it
    // is.
    const call = await Promise.race([asked, sleepWithSignal(LIST_WAIT_MS)]);
    if (call) listed.current = readCallRoster(call, "global");
    return opened;
  };
  return { isReady, error, openLine };
}

interface LineState {
  /** Null until the service listens. */
  line: CallLine | null;
  error: unknown;
}

/**
 * Resolves with the first line the store holds. Of errors only access_denied ends the wait; with
 * another one it goes on until a line comes, the signal aborts or WAIT_MS has passed.
 */
function lineOf(store: StoreApi<LineState>, signal: AbortSignal): Promise<CallLine> {
  let stop = () => {};
  const line = new Promise<CallLine>((resolve, reject) => {
    const look = ({ line, error }: LineState) => {
      if (line) resolve(line);
      else if (readAckReasonLower(error) === "access_denied") {
        reject(new CallSignalingError("phx_join", "ack_error", "access_denied"));
      }
    };
    stop = store.subscribe(look);
    // Subscribing doesn't report the present state, so a line that is already there would be
    // missed without this look.
    look(store.getState());
  });
  const timeout = () => new CallSignalingError("phx_join", "timeout", null);
  // The listener leaves the store however the wait ends, also on abort and timeout.
  return withTimeout(raceWithSignal(line, signal), WAIT_MS, timeout).finally(stop);
}
