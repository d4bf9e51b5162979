import { useThreadData } from "@/features/conversation/threadData";
import { useBroadcastState } from "@/features/conversation/useBroadcastState";

/** To which channels the open chat writes. */
export function useOwnBroadcast() {
  const { place, relations } = useThreadData(({ place, relations }) => ({ place, relations }));
  return useBroadcastState({ ...place, relations });
}
