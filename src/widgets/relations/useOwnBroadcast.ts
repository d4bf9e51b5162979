import { useThreadData } from "@/features/conversation/threadData";
import { useBroadcastState } from "@/features/conversation/useBroadcastState";

/** To which channels the open chat writes. */
export function useOwnBroadcast() {
  const { teamId, threadId } = useThreadData(({ place }) => place);
  const relations = useThreadData((data) => data.relations?.list);
  return useBroadcastState({ teamId, threadId, relations });
}
