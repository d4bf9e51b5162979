import { parseUrl } from "@/shared/lib/safeUrl";

/** Never the microphone, the camera, the place or what was copied. */
export const APP_FRAME_ALLOW =
  "clipboard-write; fullscreen; web-share; autoplay; picture-in-picture; screen-wake-lock; encrypted-media; publickey-credentials-get";

const SANDBOX_BASE =
  "allow-scripts allow-forms allow-popups allow-modals allow-downloads allow-top-navigation-by-user-activation allow-pointer-lock";
const SANDBOX_OTHER_ORIGIN =
  "allow-same-origin allow-popups-to-escape-sandbox allow-storage-access-by-user-activation";

/** Agents may also hear and see, once the browser's user lets them. */
export const AGENT_FRAME_ALLOW = `${APP_FRAME_ALLOW}; microphone; camera`;

/** Agents neither lead the page elsewhere nor open others. */
const AGENT_SANDBOX_BASE = "allow-scripts allow-forms allow-modals allow-pointer-lock";

/** With an origin of its own an app has its own storage too. On the client's it would have the client's. */
export const appFrameSandbox = (address: string): string =>
  hasOtherOrigin(address) ? `${SANDBOX_BASE} ${SANDBOX_OTHER_ORIGIN}` : SANDBOX_BASE;

export const agentFrameSandbox = (address: string): string =>
  hasOtherOrigin(address) ? `${AGENT_SANDBOX_BASE} allow-same-origin` : AGENT_SANDBOX_BASE;

function hasOtherOrigin(address: string): boolean {
  const origin = parseUrl(address, location.origin)?.origin;
  return origin !== undefined && origin !== location.origin;
}
