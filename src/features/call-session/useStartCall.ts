import { useThreadPermissions } from "@/features/conversation/threadData";
import { useCallControls } from "./useCallControls";

/**
 * For the buttons that begin a call; a running one is joined at its bar. Stands inside a conversation, and is null where
 * no calls are made.
 */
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
