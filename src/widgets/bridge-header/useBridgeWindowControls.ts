import { usePanelMaximizeStore } from "@/features/workspace-panes/maximizeStore";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { homePath } from "@/shared/lib/routes/paths";
import { markViewTransitionNavigation } from "@/shared/lib/routes/transitionMark";
import { useReturnTo } from "@/shared/lib/routes/useBackNavigation";
import { sidebarModeTransition } from "@/shared/lib/theme/sidebarModeTransition";

export interface BridgeWindowControls {
  onClose: () => void;
  onToggleMaximize: () => void;
  isMaximized: boolean;
}

/** What every header of a bridge's page does with the pane that it heads. */
export function useBridgeWindowControls(bridgeId: string): BridgeWindowControls {
  const returnTo = useReturnTo();
  const isMaximized = usePanelMaximizeStore(({ maximizedBridgeId }) => maximizedBridgeId === bridgeId);
  const onToggleMaximize = useStableCallback(() =>
    sidebarModeTransition(() => usePanelMaximizeStore.getState().toggleBridgeMaximized(bridgeId)),
  );
  const onClose = useStableCallback(() => {
    markViewTransitionNavigation();
    returnTo(homePath(), { viewTransition: true });
  });
  return { onClose, onToggleMaximize, isMaximized };
}
