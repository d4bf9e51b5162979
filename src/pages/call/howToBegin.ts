import { callMedia } from "@/shared/lib/call-media/callMedia";
import type { CallWindowAddress } from "@/shared/lib/callWindow/addresses";
import { takeCallOpening } from "@/shared/lib/callWindow/opening";
import { readLocal, removeLocal, writeLocal } from "@/shared/lib/storage/localStore";
import { readTab, removeTab, writeTab } from "@/shared/lib/storage/tabStore";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { flag, number, record, text } from "@/shared/lib/wire/record";
import { type EntryChoice, UNHEARD } from "@/widgets/call-stage/useOwnPreview";

export type CallBeginning = { is: "ask" | "takeOver" } | { is: "join"; choice?: EntryChoice };

const KEY = "qlo.call.left";
const RELOAD_MS = 60_000;
/** Until the service is sure to know that a window has gone. */
const CLOSED_MS = 15_000;

const parseLeft = record({
  threadId: text("threadId"),
  at: number("at"),
  hasMicrophone: flag("hasMicrophone"),
  hasCamera: flag("hasCamera"),
  isSoundOff: flag("isSoundOff").or(false),
});

/** How the user is in his call, for the page or window in which he goes on. */
export function readOwnChoice(): Required<EntryChoice> {
  const { isSilent, isSoundOff, room } = callMedia;
  const { isMicrophoneEnabled: hasMicrophone = !isSilent, isCameraEnabled: hasCamera = false } =
    room?.localParticipant ?? {};
  return { hasMicrophone, hasCamera, isSoundOff };
}

/** As the page goes: who is back soon has only reloaded it, and enters as he was. Null: he is in no call. */
export function noteLeaving(threadId: string | null): void {
  // Told twice: by then the media room may have been left already.
  if (threadId && !callMedia.isConnected && readTab(KEY)) return;
  if (threadId) {
    const left = JSON.stringify({ threadId, at: Date.now(), ...readOwnChoice() });
    writeTab(KEY, left);
    writeLocal(KEY, left);
  } else {
    removeTab(KEY);
    removeLocal(KEY);
  }
}

function howLeft(stored: string | null, threadId: string, withinMs: number): EntryChoice | null {
  const left = parseLeft(parseJson(stored ?? ""));
  return left?.threadId === threadId && Date.now() - left.at < withinMs ? left : null;
}

/** No stranger opens a microphone: without a question only a click in this client leads into a call. */
export function howToBegin(address: CallWindowAddress | null): CallBeginning {
  if (!address) return { is: "ask" };
  const isChosen = takeCallOpening(location.pathname + location.search);
  const { threadId, handoff, join, isSilent } = address;
  const reloaded = howLeft(readTab(KEY), threadId, RELOAD_MS);
  if (reloaded) return { is: "join", choice: reloaded };
  if (!isChosen) return { is: "ask" };
  if (handoff) return { is: "takeOver" };
  if (!join) return { is: "ask" };
  if (isSilent) return { is: "join", choice: UNHEARD };
  // Whoever has closed the call's window and calls again would be taken for one who is in the call at another device.
  const closed = howLeft(readLocal(KEY), threadId, CLOSED_MS);
  return {
    is: "join",
    choice: closed ? { hasMicrophone: closed.hasMicrophone, hasCamera: false } : undefined,
  };
}
