import { tryFocusMainWindow } from "../desktop/focusWindows";
import { openCallWindowChannel, postCallWindowMessage } from "./channel";
import type { CallWindowState, MainOpenRequest } from "./messages";
import { openNamedWindow, type PostedToMain, tryWindow } from "./windows";

const ALIVE_INTERVAL_MS = 2000;

let sendAlive: (() => void) | null = null;

/** Tells the other windows of this one while it lives. */
export function startCallWindowHeartbeat(getState: () => CallWindowState): () => void {
  const channel = openCallWindowChannel(({ type }) => type === "anybody" && send());
  const send = () => channel?.post({ type: "alive", ...getState(), openerName: readOpenerName() });
  const sayGoodbye = () => channel?.post({ type: "closed", threadId: getState().threadId });
  send();
  sendAlive = send;
  const timer = setInterval(send, ALIVE_INTERVAL_MS);
  window.addEventListener("pagehide", sayGoodbye);
  return () => {
    if (sendAlive === send) sendAlive = null;
    clearInterval(timer);
    window.removeEventListener("pagehide", sayGoodbye);
    channel?.close();
  };
}

/** When others should not wait for the next beat: somebody came, left or muted himself. */
export const sendCallWindowAliveNow = () => sendAlive?.();

/** Opens a page, or the chat with a person, in the main window. */
export function requestMainOpen(request: MainOpenRequest): void {
  const isPosted = postToOpener({ type: "qlo-call:open-in-main", request });
  if (isPosted) raiseMainWindow();
  else postCallWindowMessage({ type: "main-open", ...request });
  tryFocusMainWindow();
}

/** Browsers bring a window forward only when it is opened by its name. */
export function raiseMainWindow(): boolean {
  const opener = openerOf();
  if (!opener) return false;
  const name = tryWindow(() => opener.name);
  const reached = name ? openNamedWindow("", name) : null;
  if (reached && reached !== opener) tryWindow(() => reached.close());
  tryWindow(() => opener.focus());
  return postToOpener({ type: "qlo-call:raised-main" });
}

const readOpenerName = () => tryWindow(() => openerOf()?.name) || null;

const openerOf = () =>
  tryWindow(() => {
    const opener = window.opener as Window | null;
    return opener?.closed === false ? opener : null;
  });

function postToOpener(message: PostedToMain): boolean {
  const opener = openerOf();
  const post = () => {
    opener?.postMessage(message, location.origin);
    return opener !== null;
  };
  return tryWindow(post) ?? false;
}
