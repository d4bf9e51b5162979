import { isDocumentVisible } from "../page-lifecycle/useDocumentVisible";
import { asRecord } from "../wire/fields";
import { onCallWindowMessage, postCallWindowMessage } from "./channel";
import { type MainOpenRequest, parseMainOpenRequest } from "./messages";
import { CALL_WINDOW_NAME, type PostedToMain, tryWindow } from "./windows";

const firstOpener: unknown = globalThis.window?.opener;

/** The call window asks the main one for a page, or for the chat with a person. */
export function onMainOpenRequest(handler: (request: MainOpenRequest) => void): () => void {
  // All tabs hear this one, and only the one in front answers.
  const stop = onCallWindowMessage(["main-open"], ({ type, ...request }) => {
    if (!isDocumentVisible()) return;
    postCallWindowMessage({ type: "main-opened" });
    handler(request);
  });
  const hearPosted = ({ data, origin, source }: MessageEvent<unknown>) => {
    const sender = source as Window | null;
    if (origin !== location.origin || tryWindow(() => sender?.name) !== CALL_WINDOW_NAME) return;
    const posted = asRecord(data);
    const type = posted?.type as PostedToMain["type"] | undefined;
    const request = type === "qlo-call:open-in-main" ? parseMainOpenRequest(posted?.request) : null;
    if (request) handler(request);
    // Being reached by name makes the call window this one's opener.
    if (type === "qlo-call:raised-main") tryWindow(() => Object.assign(window, { opener: firstOpener }));
  };
  window.addEventListener("message", hearPosted);
  return () => {
    stop();
    window.removeEventListener("message", hearPosted);
  };
}
