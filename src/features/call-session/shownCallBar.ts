import { useEffect } from "react";
import { create } from "zustand";

const useShownBar = create<{ threadId: string | null }>()(() => ({ threadId: null }));

/** Whether the user sees the bar of this call above its conversation. */
export const useIsCallBarShown = (threadId: string | undefined): boolean =>
  useShownBar((bar) => bar.threadId === threadId);

/** Whether the bar of any call stands above the conversation on screen. */
export const useHasCallBar = (): boolean => useShownBar((bar) => bar.threadId !== null);

/** For the bar itself; null while there is nothing to show. */
export function useNoteCallBar(threadId: string | null): void {
  useEffect(() => {
    if (!threadId) return;
    useShownBar.setState({ threadId });
    return () => useShownBar.setState((bar) => (bar.threadId === threadId ? { threadId: null } : bar));
  }, [threadId]);
}
