import { useThreadInfo } from "@/features/conversation/threadContexts";
import { DefaultTimelineView } from "./DefaultTimelineView";

/** The messages of the conversation around it, drawn by the engine of that name. */
export function TimelineEngineSwitch(_props: { scrollEngine: string }) {
  const { thread } = useThreadInfo();
  // There is one engine so far, and it stands in for the others.
  return <DefaultTimelineView key={thread.id} />;
}
