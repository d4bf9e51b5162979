import { useEffect } from "react";
import { useActiveCall } from "@/entities/calls/activeCall";
import { callKey } from "@/entities/calls/store";
import { pausePlayers } from "./players";

/** Whoever enters a call would not hear the others, and they would hear what plays. He may play it on meanwhile. */
export function usePauseForCalls(): void {
  const call = useActiveCall();
  const key = call && callKey(call);
  useEffect(() => {
    if (key) pausePlayers();
  }, [key]);
}
