import { readLocalJson, removeLocal, writeLocalJson } from "../storage/localStore";
import { flag, number, type Parsed, record, text } from "../wire/record";

const KEY = "qlo.call-handoff.v1";
const LIFE_MS = 30_000;

const parseHandoff = record({
  threadId: text("threadId"),
  micEnabled: flag("micEnabled"),
  cameraEnabled: flag("cameraEnabled"),
  soundEnabled: flag("soundEnabled").or(true),
  /** The old window is out of the call. */
  left: flag("left"),
  at: number("at"),
});

/** How a call stood in the window that it leaves for another one. */
export type CallHandoff = Parsed<typeof parseHandoff>;

export function readCallHandoff(threadId: string): CallHandoff | null {
  const handoff = parseHandoff(readLocalJson(KEY));
  const isMeant = handoff?.threadId === threadId && Date.now() - handoff.at <= LIFE_MS;
  return isMeant ? handoff : null;
}

export function writeCallHandoff(handoff: Omit<CallHandoff, "at">): void {
  writeLocalJson(KEY, { ...handoff, at: Date.now() });
}

export const removeCallHandoff = () => removeLocal(KEY);
