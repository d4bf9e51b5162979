/** Whether somebody waits for an answer of the app behind a dialog. */
export type Turn = "over" | "running" | "stopping";

export type TurnNews =
  /** A message went out that the app will answer. */
  | "asked"
  | "thinking"
  /** The app has stopped thinking, and may still be writing. */
  | "paused"
  | "cancelled"
  | "answered"
  /** Nothing was heard of it for too long. */
  | "silent"
  /** The viewer wants it to stop. */
  | "stop"
  | "stopRefused";

export function nextTurn(now: Turn, news: TurnNews): Turn {
  switch (news) {
    case "asked":
      return "running";
    case "thinking":
      return now === "over" ? "running" : now;
    case "paused":
      return now === "stopping" ? "over" : now;
    case "stop":
      return now === "running" ? "stopping" : now;
    case "stopRefused":
      return now === "stopping" ? "running" : now;
    case "cancelled":
    case "answered":
    case "silent":
      return "over";
  }
}
