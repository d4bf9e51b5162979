import type { ReactNode } from "react";

interface ModeratedMessageRowProps {
  messageId: string;
  /** Null for bots. */
  authorUserId: string | null;
  hidesBlockedAuthors: boolean;
  children: ReactNode;
}

/** Puts a notice in place of a message that the viewer complained about, or whose author he blocked. */
export function ModeratedMessageRow(_props: ModeratedMessageRowProps): ReactNode {
  throw new Error("ModeratedMessageRow is being built");
}
