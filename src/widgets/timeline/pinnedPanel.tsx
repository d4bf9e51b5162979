import { createContext, type ReactNode, useContext } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import { useKeyedState } from "@/shared/lib/react/useKeyedState";
import { useSame } from "@/shared/lib/react/useSame";

type PinnedPanel = readonly [isOpen: boolean, setOpen: (isOpen: boolean) => void];

const PinnedPanelContext = createContext<PinnedPanel>([false, () => {}]);

/** The bar of pinned messages opens the panel, which lies over the timeline. Another conversation closes it. */
export function PinnedPanelProvider({ children }: { children: ReactNode }) {
  const threadId = useThreadData(({ place }) => place.threadId);
  return (
    <PinnedPanelContext value={useSame<PinnedPanel>(useKeyedState(threadId, false))}>
      {children}
    </PinnedPanelContext>
  );
}

export const usePinnedPanel = () => useContext(PinnedPanelContext);
