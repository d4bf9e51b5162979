import { useThreadPermissions } from "@/features/conversation/threadData";
import { useCallControls } from "./useCallControls";

/** For the buttons that begin a call; who joins a running one does it at its bar. Null where no calls are made. */
export function useStartCall(): { isLive: boolean; canStart: boolean; start(): void } | null {
  const { canCall } = useThreadPermissions();
  const controls = useCallControls();
  return (
    controls && {
      isLive: controls.callSession !== undefined,
      canStart: canCall,
      start: controls.connectToCall,
    }
  );
}
