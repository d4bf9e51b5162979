import type { ShownCall } from "./useShownCall";

/** What a press on a call does, by what it is to the viewer. */
export const CALL_STATE_LABELS = {
  idle: "Начать звонок",
  "active-without-me": "Присоединиться к звонку",
  "in-call": "Вернуться к звонку",
};

/** What a press on the conversation's call does. */
export function callStateLabel({
  callSession,
  isCallConnected,
}: Pick<ShownCall, "callSession" | "isCallConnected">): string {
  if (isCallConnected) return CALL_STATE_LABELS["in-call"];
  return CALL_STATE_LABELS[callSession ? "active-without-me" : "idle"];
}
