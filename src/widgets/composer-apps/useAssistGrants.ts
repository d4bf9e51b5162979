import { useEffect, useEffectEvent, useReducer } from "react";
import type { AssistThread } from "@/entities/apps/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { type AssistGrantsState, holdAssistGrants } from "./assistGrants";

const PENDING: AssistGrantsState = { status: "pending" };
const NOTHING_NEEDED: AssistGrantsState = { status: "ready", initial: null, current: null };

/** While it is mounted, the bot may read the conversation. */
export function useAssistGrants(botId: string | null, thread: AssistThread) {
  const teamId = useActiveWorkspaceId();
  const [attempt, retry] = useReducer((count: number) => count + 1, 0);
  const { threadId, streamId, bridgeId } = thread;
  const runKey = [teamId, botId, threadId, streamId, bridgeId, attempt].join("|");
  const [state, setState] = useKeyedState(runKey, PENDING);
  const begin = useEffectEvent(() =>
    teamId && botId ? holdAssistGrants({ teamId, botId, thread }, setState) : undefined,
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each run
  useEffect(() => begin(), [runKey]);
  return { state: botId ? state : NOTHING_NEEDED, retry };
}
