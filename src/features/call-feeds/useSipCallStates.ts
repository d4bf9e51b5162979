import { useEffect } from "react";
import { parseBridgeCallState, useBridgeCallStore } from "@/entities/bridges/callStore";
import {
  applyChannelCallEvent,
  applyChannelCallSnapshot,
  forgetChannelCalls,
  parseChannelCallState,
} from "@/entities/calls/channelCalls";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { asRecord, parseList } from "@/shared/lib/wire/fields";

/** Follows the calls with people outside, which come over the workspace's bridges and channels. */
export function useSipCallStates(teamId: string | null): void {
  const token = useTeamTokenQuery(teamId ?? undefined).data;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another workspace has other channels
  useEffect(() => forgetChannelCalls, [teamId]);
  useTeamSocketTopic({
    teamId: teamId ?? "",
    token,
    enabled: teamId !== null,
    topic: "team:sip",
    traits: { isToldByJoin: true },
    onMessage({ event, payload }) {
      const { applyCallState, applyCallSnapshot } = useBridgeCallStore.getState();
      if (event === "sip_call_state") {
        const ofBridge = parseBridgeCallState(payload);
        const ofChannel = parseChannelCallState(payload);
        if (ofBridge) applyCallState(ofBridge);
        else if (ofChannel) applyChannelCallEvent(ofChannel);
      }
      if (event === "sip_call_states_snapshot") {
        const calls = asRecord(payload)?.calls;
        applyCallSnapshot(parseList(calls, parseBridgeCallState));
        applyChannelCallSnapshot(parseList(calls, parseChannelCallState));
      }
    },
  });
}
