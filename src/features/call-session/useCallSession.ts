import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { setCallSurface } from "@/entities/calls/changes";
import { useCallStore } from "@/entities/calls/store";
import type { CallNotice } from "@/features/call-feeds/createCallEventHandler";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { callCommands } from "./callCommands";
import { type CallConversation, type CallDisconnect, type CallSession, callPlaceOf } from "./callSession";
import { hearCallNotice } from "./hearCallNotice";
import { joinedCall } from "./JoinedCall";
import { joinCall, stopJoining } from "./joinCall";
import { useCallLine } from "./useCallLine";

interface CallSessionOptions {
  place: Omit<CallConversation, "title">;
  /** As the participants of the call are named, without "user:". */
  viewerId: string | null;
  /** A guest's own, in place of the workspace's. */
  token?: string;
  onServerDisconnect?: (why: CallDisconnect, threadId: string) => void;
}

/** One for each window: the call's page has it, or on phones the call over the app. */
export function useCallSession({ place, viewerId, token, ...options }: CallSessionOptions): CallSession {
  const client = useQueryClient();
  const { teamId, threadId, streamId, kind } = place;
  const callPlace = useMemo(
    () => callPlaceOf({ teamId, threadId, streamId, kind }),
    [teamId, threadId, streamId, kind],
  );
  const callSession = useCallStore(({ calls }) => calls[threadId]);
  const hasCall = callSession !== undefined;
  useEffect(() => {
    if (hasCall) setCallSurface(threadId, kind);
  }, [hasCall, threadId, kind]);

  const onServerDisconnect = useStableCallback((why: CallDisconnect, endedId: string) =>
    options.onServerDisconnect?.(why, endedId),
  );
  const onNotice = (notice: CallNotice) => hearCallNotice(notice, { viewerId, onServerDisconnect });
  const { isReady, error, openLine } = useCallLine(callPlace, { token, onNotice });
  useCallLine(useCallBefore(threadId), { token, onNotice });
  useEffect(() => () => void stopJoining(threadId), [threadId]);

  const connectToCall = useStableCallback(() =>
    joinCall({ client, place: callPlace, viewerId, openLine, onServerDisconnect }),
  );
  const acts = useMemo(() => {
    const leave = async (isFlushed: boolean) => {
      const stopped = stopJoining(threadId);
      await joinedCall(threadId)?.leave({ isFlushed });
      await stopped;
    };
    return {
      ...callCommands(threadId),
      leaveCall: () => leave(false),
      leaveCallAndFlush: () => leave(true),
    };
  }, [threadId]);

  return {
    ...acts,
    callSession,
    connectToCall,
    isCallConnected: callSession?.isConnected ?? false,
    isCallInitiator: viewerId !== null && callSession?.initiatorId === viewerId,
    isSignalingReady: isReady,
    signalingError: error,
  };
}

/** While the user goes from one call into the next, the service is still to be told that he leaves the first. */
function useCallBefore(threadId: string) {
  const call = useCallStore(({ calls }) =>
    Object.values(calls).find((one) => one.isConnected && one.threadId !== threadId),
  );
  const { threadId: beforeId, teamId = "", streamId = null, surface: kind = "thread" } = call ?? {};
  return useMemo(
    () => (beforeId ? callPlaceOf({ threadId: beforeId, teamId, streamId, kind }) : null),
    [beforeId, teamId, streamId, kind],
  );
}
