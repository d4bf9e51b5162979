import { useEffect } from "react";
import { create } from "zustand";
import { type CalledThread, callKey } from "@/entities/calls/store";

const useShownBar = create<{ key: string | null }>()(() => ({ key: null }));

/** Whether the user sees the bar of this call above its conversation. */
export const useIsCallBarShown = (call: CalledThread | null): boolean =>
  useShownBar(({ key }) => call !== null && key === callKey(call));

/** Whether the bar of any call stands above the conversation on screen. */
export const useHasCallBar = (): boolean => useShownBar(({ key }) => key !== null);

/** For the bar itself; null while there is nothing to show. */
export function useNoteCallBar(call: CalledThread | null): void {
  const key = call && callKey(call);
  useEffect(() => {
    if (!key) return;
    useShownBar.setState({ key });
    return () => useShownBar.setState((bar) => (bar.key === key ? { key: null } : bar));
  }, [key]);
}
