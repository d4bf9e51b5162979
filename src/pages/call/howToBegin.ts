import { callMedia } from "@/shared/lib/call-media/callMedia";
import type { CallWindowAddress } from "@/shared/lib/callWindow/addresses";
import { tryWindow } from "@/shared/lib/callWindow/windows";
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
});

/** As the page goes: who is back soon has only reloaded it, and enters as he was. Null: he is in no call. */
export function noteLeaving(threadId: string | null): void {
  // Told twice: by then the media room may have been left already.
  if (threadId && !callMedia.isConnected && readTab(KEY)) return;
  const { isMicrophoneEnabled: hasMicrophone = true, isCameraEnabled: hasCamera = false } =
    callMedia.room?.localParticipant ?? {};
  if (threadId) writeTab(KEY, JSON.stringify({ threadId, at: Date.now(), hasMicrophone, hasCamera }));
  else removeTab(KEY);
}

/**
 * No stranger's link opens a microphone: without a question only this client's own pages lead into a call. A browser that
 * brings back its windows of yesterday calls nobody either.
 */
export function howToBegin(address: CallWindowAddress | null): CallBeginning {
  if (!address) return { is: "ask" };
  const left = parseLeft(parseJson(readTab(KEY) ?? ""));
  if (left?.threadId === address.threadId && Date.now() - left.at < RELOAD_MS) {
    return { is: "join", choice: left };
  }
  const [visit] = performance.getEntriesByType("navigation");
  const isNew = visit instanceof PerformanceNavigationTiming && visit.type === "navigate";
  if (!isNew || !isOpenedByOwnPage()) return { is: "ask" };
  return { is: address.handoff ? "takeOver" : address.join ? "join" : "ask" };
}

/** The desktop application tells no page where it comes from. The windows of strangers can't be looked into. */
const isOpenedByOwnPage = () =>
  document.referrer.startsWith(`${location.origin}/`) ||
  tryWindow(() => (window.opener as Window | null)?.location.origin) === location.origin;
