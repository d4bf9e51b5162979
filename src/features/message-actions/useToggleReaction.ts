import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";

export interface ReactionTarget {
  teamId: string | null | undefined;
  threadId: string | null | undefined;
  /** The viewer, as the authors of the conversation's messages are named. */
  viewerId: string | null;
  viewerName: string;
  /** Of the workspace; its socket needs it. */
  token: string | null | undefined;
  resource?: ThreadResource;
  streamId?: string | number | null;
}

type React = (messageId: string, emoji: string) => void;

/** What the viewer does shows at once, and is undone when the service refuses it. */
export function useToggleReaction(_target: ReactionTarget): {
  toggleReaction: React;
  addReaction: React;
  removeReaction: React;
} {
  throw new Error("useToggleReaction is being built");
}
