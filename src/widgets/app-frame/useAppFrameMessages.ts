import { type RefObject, useEffect, useEffectEvent } from "react";
import { useLocation } from "react-router";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { type AppScreen, sanitizeAppScreen } from "@/shared/lib/routes/appScreens";
import { parseUrl } from "@/shared/lib/safeUrl";
import { asRecord } from "@/shared/lib/wire/fields";
import { appContextFromPath } from "./appFrameContext";
import { followApp, readNavigationTarget } from "./appNavigation";

const HOST = "qlo-host";

const screens = new WeakMap<HTMLIFrameElement, AppScreen>();

/** Where in its app a frame is, as the app has told. */
export const frameReportedScreen = (frame: HTMLIFrameElement): AppScreen | null => screens.get(frame) ?? null;

/** Null where there is nobody to talk to: without an address, or without an origin of its own. */
export function appFrameOrigin({ src }: HTMLIFrameElement): string | null {
  const origin = parseUrl(src)?.origin;
  return origin && origin !== "null" && origin !== location.origin ? origin : null;
}

/** Tells the app what the user looks at, and hears where it is and where it wants to lead. */
export function useAppFrameMessages(frameRef: RefObject<HTMLIFrameElement | null>, teamId: string | null) {
  const { pathname } = useLocation();
  const activeTeamId = useActiveWorkspaceId();
  // Of other workspaces an app learns nothing.
  const context = activeTeamId === teamId ? appContextFromPath(pathname, activeTeamId) : null;

  const tellContext = useEffectEvent(() => {
    const frame = frameRef.current;
    const origin = frame && appFrameOrigin(frame);
    if (origin)
      frame.contentWindow?.postMessage({ source: HOST, v: 1, type: "qlo:context", context }, origin);
  });
  const told = JSON.stringify(context);
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each change of what is told
  useEffect(() => tellContext(), [told]);

  const hear = useEffectEvent(({ source, origin, data }: MessageEvent) => {
    const frame = frameRef.current;
    const message = asRecord(data);
    if (!frame || source !== frame.contentWindow || message?.source !== "qlo-app") return;
    const own = appFrameOrigin(frame);
    // A page of the client that an app shows inside itself asks for its way out (`FramedGuard`).
    const isGuard = origin === location.origin && message.type === "qlo:navigate";
    if (!own || (origin !== own && !isGuard)) return;

    if (message.type === "qlo:context:get") {
      tellContext();
    } else if (message.type === "qlo:location") {
      const screen = sanitizeAppScreen(message.path);
      if (screen) screens.set(frame, screen);
      else screens.delete(frame);
    } else if (message.type === "qlo:navigate") {
      const isHidden = frame.closest("[hidden]") !== null;
      const target = readNavigationTarget(message.target, { teamId, isHidden });
      if ("path" in target) followApp(target.path, teamId);
      const answer = "error" in target ? { ok: false, error: target.error } : { ok: true };
      frame.contentWindow?.postMessage({ source: HOST, type: "qlo:navigate:ack", ...answer }, origin);
    }
  });
  useEffect(() => {
    const listen = (event: MessageEvent) => hear(event);
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  }, []);
}
