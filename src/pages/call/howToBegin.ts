import type { CallWindowAddress } from "@/shared/lib/callWindow/addresses";
import { readTab, removeTab, writeTab } from "@/shared/lib/storage/tabStore";

export type CallBeginning = "ask" | "join" | "takeOver";

const KEY = "qlo.call.left";
const RELOAD_MS = 60_000;

/** As the page goes: who is back soon has only reloaded it. */
export function noteLeaving(threadId: string | null): void {
  if (threadId) writeTab(KEY, `${Date.now()} ${threadId}`);
  else removeTab(KEY);
}

/**
 * No stranger's link opens a microphone: without a question only this client's own pages lead into a call. A browser that
 * brings back its windows of yesterday calls nobody either.
 */
export function howToBegin(address: CallWindowAddress | null): CallBeginning {
  if (!address) return "ask";
  const [leftAt, threadId] = (readTab(KEY) ?? "").split(" ");
  if (threadId === address.threadId && Date.now() - Number(leftAt) < RELOAD_MS) return "join";
  const [visit] = performance.getEntriesByType("navigation");
  const isNew = visit instanceof PerformanceNavigationTiming && visit.type === "navigate";
  if (!isNew || !document.referrer.startsWith(`${location.origin}/`)) return "ask";
  return address.handoff ? "takeOver" : address.join ? "join" : "ask";
}
