import { callMedia } from "@/shared/lib/call-media/callMedia";
import type { CallWindowAddress } from "@/shared/lib/callWindow/addresses";
import { takeCallOpening } from "@/shared/lib/callWindow/opening";
import { readTab, removeTab, writeTab } from "@/shared/lib/storage/tabStore";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { flag, number, record, text } from "@/shared/lib/wire/record";
import type { EntryChoice } from "@/widgets/call-stage/useOwnPreview";

export type CallBeginning = { is: "ask" | "takeOver" } | { is: "join"; choice?: EntryChoice };

const KEY = "qlo.call.left";
const RELOAD_MS = 60_000;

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
  if (threadId) writeTab(KEY, JSON.stringify({ threadId, at: Date.now(), ...readOwnChoice() }));
  else removeTab(KEY);
}

/** No stranger opens a microphone: without a question only a click in this client leads into a call. */
export function howToBegin(address: CallWindowAddress | null): CallBeginning {
  if (!address) return { is: "ask" };
  const isChosen = takeCallOpening(location.pathname + location.search);
  const left = parseLeft(parseJson(readTab(KEY) ?? ""));
  if (left?.threadId === address.threadId && Date.now() - left.at < RELOAD_MS) {
    return { is: "join", choice: left };
  }
  if (!isChosen) return { is: "ask" };
  return { is: address.handoff ? "takeOver" : address.join ? "join" : "ask" };
}
