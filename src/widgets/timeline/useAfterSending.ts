import { useLayoutEffect } from "react";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { useComposer } from "@/widgets/composer/useComposer";

/** Calls `follow` whenever the viewer has sent something: it stands at the end. */
export function useAfterSending(follow: () => void): void {
  const { state, actions } = useComposer();
  const followSent = useStableCallback(() => {
    if (!state.getState().shouldScrollToBottom) return;
    // Once everybody has heard of it.
    queueMicrotask(() => actions.setShouldScrollToBottom(false));
    follow();
  });
  // Drawing it would cost each message two more drawings of the whole view.
  useLayoutEffect(() => {
    followSent();
    return state.subscribe(followSent);
  }, [state, followSent]);
}
