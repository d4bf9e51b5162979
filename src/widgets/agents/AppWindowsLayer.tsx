/*
 * Draws the store's windows in two places: those over the page in one layer on the body, and
 * detached ones in the body of their own picture-in-picture window. A minimised window is only
 * hidden, so it stays mounted.
 */
import { createPortal } from "react-dom";
import { AgentWindowChrome } from "./AgentWindowChrome";
import { AppWindowFrame } from "./AppWindowFrame";
import { useAppWindowsStore } from "./appWindowsStore";
import { agentPipBody } from "./pictureInPicture";

/** All windows in which agents' pages run as a part of this page. */
export default function AppWindowsLayer() {
  const windows = useAppWindowsStore((state) => state.windows);
  if (windows.length === 0) return null;
  return (
    <>
      {createPortal(
        <div className="pointer-events-none fixed inset-0 isolate z-widget">
          {windows.map(
            (shown) =>
              !shown.isDetached && (
                <div key={shown.id} hidden={shown.isMinimized}>
                  <AppWindowFrame shown={shown} />
                </div>
              ),
          )}
        </div>,
        document.body,
      )}
      {windows.map((shown) => {
        // Null once that window has closed, and then nothing is drawn. This lookup isn't
        // subscribed to, so the picture-in-picture window must be registered before the store
        // marks the agent as detached.
        const body = shown.isDetached && agentPipBody(shown.id);
        return body && createPortal(<AgentWindowChrome shown={shown} />, body, shown.id);
      })}
    </>
  );
}
