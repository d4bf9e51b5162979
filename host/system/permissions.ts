import { desktopCapturer, type Session } from "electron";
import { isOwnSource } from "../windows/ownLinks.ts";

const GRANTED_PERMISSIONS = new Set([
  "media",
  "audioCapture",
  "videoCapture",
  "display-capture",
  "notifications",
  "fullscreen",
  "screen-wake-lock",
  // For calls through other loudspeakers than the system's own choice.
  "speaker-selection",
  // Without these copying fails in silence, and the system may delete what the user has typed.
  "clipboard-read",
  "clipboard-sanitized-write",
  "persistent-storage",
]);

interface PermissionQuestion {
  permission: string;
  /** Empty for the page itself. */
  requestingOrigin: string;
  contentsUrl: string;
  appOrigin: string;
}

export function isPermissionAllowed(question: PermissionQuestion): boolean {
  const { permission, requestingOrigin, contentsUrl, appOrigin } = question;
  const source = requestingOrigin || contentsUrl;
  // A window without an address has not loaded its page yet, and no foreign one ever loads.
  return GRANTED_PERMISSIONS.has(permission) && (!source || isOwnSource(source, appOrigin));
}

/** The user is never asked: the system has switches of its own for microphone and camera. */
export function grantMediaPermissions(session: Session, appOrigin: string): void {
  session.setPermissionRequestHandler((contents, permission, answer) => {
    const contentsUrl = contents.getURL();
    answer(isPermissionAllowed({ permission, requestingOrigin: "", contentsUrl, appOrigin }));
  });
  session.setPermissionCheckHandler((contents, permission, requestingOrigin) => {
    const contentsUrl = contents?.getURL() ?? "";
    return isPermissionAllowed({ permission, requestingOrigin, contentsUrl, appOrigin });
  });
}

/** The first screen, where the system has no list to choose from. */
export function enableDisplayCapture(session: Session): void {
  session.setDisplayMediaRequestHandler(
    async (_request, answer) => {
      const sources = await desktopCapturer.getSources({ types: ["screen"] }).catch(() => []);
      answer(sources[0] ? { video: sources[0] } : null);
    },
    { useSystemPicker: true },
  );
}
