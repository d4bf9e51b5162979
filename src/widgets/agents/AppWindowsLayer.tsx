import { useEffect } from "react";
import { createPortal } from "react-dom";
import { AgentWindowChrome } from "./AgentWindowChrome";
import { AppWindowFrame } from "./AppWindowFrame";
import { useAppWindowsStore } from "./appWindowsStore";
import { agentPipBody, isAgentPipOpen } from "./pictureInPicture";
import { listenAgentPopups, reapGonePopups } from "./popups";

const REAP_MS = 1500;

/** All windows in which agents' pages run. Those in windows of the browser are only known here. */
export default function AppWindowsLayer() {
  const windows = useAppWindowsStore((state) => state.windows);
  useEffect(() => {
    const { detachWindow, closeWindow } = useAppWindowsStore.getState();
    return listenAgentPopups({ onAlive: detachWindow, onClosed: closeWindow });
  }, []);

  const detachedIds = windows.flatMap(({ id, isDetached }) => (isDetached ? id : [])).join("\n");
  useEffect(() => {
    if (!detachedIds) return;
    const reap = () => {
      const ids = detachedIds.split("\n").filter((id) => !isAgentPipOpen(id));
      reapGonePopups(ids).forEach(useAppWindowsStore.getState().closeWindow);
    };
    const timer = setInterval(reap, REAP_MS);
    return () => clearInterval(timer);
  }, [detachedIds]);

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
        const body = shown.isDetached && agentPipBody(shown.id);
        return body && createPortal(<AgentWindowChrome shown={shown} />, body, shown.id);
      })}
    </>
  );
}
