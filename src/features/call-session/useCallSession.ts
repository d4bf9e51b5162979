import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { getCallEntry } from "@/entities/calls/changes";
import { type CalledThread, callKey, useCallStore } from "@/entities/calls/store";
import { useSame } from "@/shared/lib/react/useSame";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import type { MemberId } from "@/shared/lib/wire/ids";
import { callCommands } from "./callCommands";
import { type CallDisconnect, type CalledPlace, type CallSession, callPlaceOf } from "./callSession";
import { joinedCall, notePutOut } from "./JoinedCall";
import { joinCall, stopJoining } from "./joinCall";
import { hasJoinedElsewhere } from "./joinedElsewhere";
import { useCallLine } from "./useCallLine";

interface CallSessionOptions {
  place: CalledPlace;
  /** As the participants of the call are named, without "user:". */
  viewerId: MemberId | null;
  /** A guest's own, in place of the workspace's. */
  token?: string;
  socketBase?: string;
  onServerDisconnect?: (why: CallDisconnect, place: CalledThread) => void;
}

/** One for each window: the call's page has it, or on phones the call over the app. */
export function useCallSession({
  place,
  viewerId,
  token,
  socketBase,
  ...options
}: CallSessionOptions): CallSession {
  const client = useQueryClient();
  const { teamId, threadId } = place;
  const callSession = useCallStore(({ calls }) => calls[callKey(place)]);

  const onServerDisconnect = useStableCallback((why: CallDisconnect, ended: CalledThread) =>
    options.onServerDisconnect?.(why, ended),
  );
  const listener = { viewerId, token, socketBase, onServerDisconnect };
  const { isReady, error, openLine } = useCallLine(place, listener);
  useCallLine(useCallBefore(place), listener);
  useEffect(() => () => void stopJoining({ teamId, threadId }), [teamId, threadId]);

  const getViewerId = useStableCallback(() => viewerId);
  const connectToCall = useStableCallback(({ isSilent = false } = {}) =>
    joinCall({ client, place: callPlaceOf(place), isSilent, getViewerId, openLine, onServerDisconnect }),
  );
  const acts = useMemo(() => {
    const called = { teamId, threadId };
    const leave = async (isFlushed: boolean) => {
      const stopped = stopJoining(called);
      await joinedCall(called)?.leave({ isFlushed });
      await stopped;
    };
    return {
      ...callCommands(called),
      leaveCall: () => leave(false),
      leaveCallAndFlush: () => leave(true),
    };
  }, [teamId, threadId]);

  // Two calls would hear him. He may also have gone on there while the line here was cut.
  useEffect(
    () =>
      useCallStore.subscribe((now, before) => {
        const called = { teamId, threadId };
        const { isConnected, pendingJoin } = getCallEntry(called) ?? {};
        if (!(isConnected || pendingJoin) || !hasJoinedElsewhere(called, now, before)) return;
        notePutOut(called);
        onServerDisconnect("duplicate-identity", called);
        void acts.leaveCall();
      }),
    [teamId, threadId, acts, onServerDisconnect],
  );

  return useSame({
    ...acts,
    callSession,
    connectToCall,
    isCallConnected: callSession?.isConnected ?? false,
    isCallInitiator: viewerId !== null && callSession?.initiatorId === viewerId,
    isSignalingReady: isReady,
    signalingError: error,
  });
}

/** While the user goes from one call into the next, the service is still to be told that he leaves the first. */
function useCallBefore(next: CalledThread): CalledPlace | null {
  const call = useCallStore(({ calls }) =>
    Object.values(calls).find((one) => one.isConnected && callKey(one) !== callKey(next)),
  );
  if (!call) return null;
  const { threadId, teamId = "", streamId = null, surface: kind = "thread" } = call;
  return { threadId, teamId, streamId, kind };
}
