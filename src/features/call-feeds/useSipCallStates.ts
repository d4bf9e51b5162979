import { useEffect } from "react";
import {
  applyChannelCallEvent,
  applyChannelCallSnapshot,
  forgetChannelCalls,
  parseChannelCallState,
} from "@/entities/calls/channelCalls";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { asRecord, parseList } from "@/shared/lib/wire/fields";

/** Follows the phone calls of the workspace's channels. */
export function useSipCallStates(teamId: string | null, { enabled }: { enabled: boolean }): void {
  const token = useTeamTokenQuery(teamId ?? undefined).data;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another workspace has other channels
  useEffect(() => forgetChannelCalls, [teamId]);
  useTeamSocketTopic({
    teamId: teamId ?? "",
    token,
    enabled,
    topic: "team:sip",
    traits: { isToldByJoin: true },
    onMessage({ event, payload }) {
      const call = event === "sip_call_state" ? parseChannelCallState(payload) : null;
      if (call) applyChannelCallEvent(call);
      if (event === "sip_call_states_snapshot") {
        applyChannelCallSnapshot(parseList(asRecord(payload)?.calls, parseChannelCallState));
      }
    },
  });
}
