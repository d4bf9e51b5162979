import { type Ref, type RefObject, useEffect, useImperativeHandle, useRef, useState } from "react";
import { AGENT_FRAME_ALLOW, APP_FRAME_ALLOW, agentFrameSandbox, appFrameSandbox } from "./frameRights";
import { useAppFrameMessages } from "./useAppFrameMessages";

interface AppFrameProps {
  /** With the token. */
  src: string;
  /** Another one loads the app anew. */
  loadKey: string;
  /** The app finds a new token there by itself. */
  hasCookie: boolean;
  title: string;
  teamId: string | null;
  installationId?: string;
  /** In a dialog of the composer. */
  isMini?: boolean;
  /** The page of an agent, which has other rights. */
  isAgent?: boolean;
  onLoad?: () => void;
  className?: string;
  ref?: Ref<HTMLIFrameElement>;
}

/** Shows an installed app or an agent's page: somebody else's code, behind a wall with one door. */
export function AppFrame({
  src,
  loadKey,
  hasCookie,
  title,
  teamId,
  installationId,
  isMini,
  isAgent = false,
  onLoad,
  className,
  ref,
}: AppFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const address = useLoadedAddress(frame, { src, loadKey, hasCookie });
  const key = `${loadKey} ${address}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another key makes another frame
  useImperativeHandle<HTMLIFrameElement | null, HTMLIFrameElement | null>(ref, () => frame.current, [key]);
  useAppFrameMessages(frame, teamId);
  return (
    <iframe
      // An address that changes in place would be a step in the history.
      key={key}
      ref={frame}
      src={address}
      title={title}
      sandbox={isAgent ? agentFrameSandbox(address) : appFrameSandbox(address)}
      allow={isAgent ? AGENT_FRAME_ALLOW : APP_FRAME_ALLOW}
      allowFullScreen
      referrerPolicy={isAgent ? "no-referrer" : "strict-origin-when-cross-origin"}
      data-qlo-app-frame="true"
      data-qlo-team-id={teamId ?? undefined}
      data-qlo-installation-id={installationId}
      data-qlo-mini-app-frame={isMini ? "true" : undefined}
      onLoad={onLoad}
      className={className}
    />
  );
}

/**
 * What is typed in a loaded app would be lost with it, so it keeps its address. Only where a new token can't reach it
 * otherwise it is loaded anew, when nobody is working in it.
 */
function useLoadedAddress(
  frame: RefObject<HTMLIFrameElement | null>,
  { src, loadKey, hasCookie }: Pick<AppFrameProps, "src" | "loadKey" | "hasCookie">,
): string {
  const [loaded, setLoaded] = useState({ src, loadKey });
  const isOther = loaded.loadKey !== loadKey;
  if (isOther) setLoaded({ src, loadKey });
  const isOutdated = !isOther && !hasCookie && loaded.src !== src;
  useEffect(() => {
    if (!isOutdated) return;
    const reload = () => {
      if (document.activeElement !== frame.current) setLoaded({ src, loadKey });
    };
    // When the focus comes back to this page, the frame still has it for a moment.
    const reloadSoon = () => setTimeout(reload);
    reload();
    window.addEventListener("focus", reloadSoon);
    return () => window.removeEventListener("focus", reloadSoon);
  }, [isOutdated, frame, src, loadKey]);
  return isOther ? src : loaded.src;
}
