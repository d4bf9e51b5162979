import { tryFocusMainWindow } from "../desktop/focusWindows";
import { onCallWindowMessage, openCallWindowChannel, postCallWindowMessage } from "./channel";
import type { CallWindowState, MainOpenRequest } from "./messages";
import { CALL_WINDOW_NAME, openNamedWindow, type PostedToMain, tryWindow } from "./windows";

const ALIVE_INTERVAL_MS = 2000;
const ANSWER_LIMIT_MS = 500;

let sendAlive: (() => void) | null = null;

/** Tells the other windows of this one while it lives. */
export function startCallWindowHeartbeat(getState: () => CallWindowState): () => void {
  // When another window says that it closes, the main ones forget this one with it.
  const channel = openCallWindowChannel(({ type }) => (type === "anybody" || type === "closed") && send());
  // A page that goes still notices that it is out of its call: nobody may take that for a sign of life.
  let isGone = false;
  const send = () => {
    if (!isGone) channel?.post({ type: "alive", ...getState(), openerName: readOpenerName() });
  };
  const sayGoodbye = () => {
    isGone = true;
    channel?.post({ type: "closed", threadId: getState().threadId });
  };
  const comeBack = () => {
    isGone = false;
    send();
  };
  send();
  sendAlive = send;
  const timer = setInterval(send, ALIVE_INTERVAL_MS);
  window.addEventListener("pagehide", sayGoodbye);
  window.addEventListener("pageshow", comeBack);
  return () => {
    if (sendAlive === send) sendAlive = null;
    clearInterval(timer);
    window.removeEventListener("pagehide", sayGoodbye);
    window.removeEventListener("pageshow", comeBack);
    channel?.close();
  };
}

/** When others should not wait for the next beat: somebody came, left or muted himself. */
export const sendCallWindowAliveNow = () => sendAlive?.();

/** Opens a page, or the chat with a person, in the main window. */
export function requestMainOpen(request: MainOpenRequest): void {
  // Whoever has come by a link may have been led here by any page, which wouldn't listen.
  const isPosted =
    window.name === CALL_WINDOW_NAME && postToOpener({ type: "qlo-call:open-in-main", request });
  if (isPosted) raiseMainWindow();
  else askTabInFront(request);
  tryFocusMainWindow();
}

/** Where none is in front, a new one opens: browsers allow it for a moment after the click. */
function askTabInFront(request: MainOpenRequest): void {
  const { path, dmUserId } = request;
  const openNew = () => {
    stop();
    openNamedWindow(path ?? `/u/${dmUserId}`, "_blank", "noopener");
  };
  const timer = setTimeout(openNew, ANSWER_LIMIT_MS);
  const stop = onCallWindowMessage(["main-opened"], () => {
    clearTimeout(timer);
    stop();
  });
  postCallWindowMessage({ type: "main-open", ...request });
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
