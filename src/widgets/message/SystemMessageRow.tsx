import type { ReactNode } from "react";
import type { ThreadMessageView } from "@/features/conversation/messageView";

interface SystemMessageRowProps {
  message: ThreadMessageView;
  thread: { id: string | number; number?: string };
  /** Where it happened, when not here: "#channel" or "~stream". */
  originLabel?: string;
}

export function SystemMessageRow(_props: SystemMessageRowProps): ReactNode {
  throw new Error("SystemMessageRow is being built");
}
