/** Never the microphone, the camera, the place or what was copied. */
export const APP_FRAME_ALLOW =
  "clipboard-write; fullscreen; web-share; autoplay; picture-in-picture; screen-wake-lock; encrypted-media; publickey-credentials-get";

const SANDBOX_BASE =
  "allow-scripts allow-forms allow-popups allow-modals allow-downloads allow-top-navigation-by-user-activation allow-pointer-lock";
const SANDBOX_OTHER_ORIGIN =
  "allow-same-origin allow-popups-to-escape-sandbox allow-storage-access-by-user-activation";

/** With an origin of its own an app has its own storage too. On the client's it would have the client's. */
export function appFrameSandbox(address: string): string {
  const origin = URL.canParse(address, location.origin) && new URL(address, location.origin).origin;
  return origin && origin !== location.origin ? `${SANDBOX_BASE} ${SANDBOX_OTHER_ORIGIN}` : SANDBOX_BASE;
}
