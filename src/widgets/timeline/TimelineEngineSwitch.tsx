import type { ReactNode } from "react";

/** The messages of the conversation around it, drawn by the engine of that name. */
export function TimelineEngineSwitch(_props: { scrollEngine: string }): ReactNode {
  throw new Error("TimelineEngineSwitch is being built");
}
