import type { CallControls } from "./useCallControls";

const LABELS = {
  idle: "Начать звонок",
  "active-without-me": "Присоединиться к звонку",
  "in-call": "Вернуться к звонку",
};

/** What a press on the conversation's call does. */
export function callStateLabel({ callSession, isCallConnected }: CallControls): string {
  if (isCallConnected) return LABELS["in-call"];
  return LABELS[callSession ? "active-without-me" : "idle"];
}
