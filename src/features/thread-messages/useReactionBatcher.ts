import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";

type Id = string | number;

export interface ReactionBatcher {
  forceFlush(): void;
}

export function useReactionBatcher(_inputs: {
  adapter: ThreadAdapter;
  buildScope: (threadId: Id | null | undefined) => ThreadScope | null;
}): { ensureReactionBatcher: () => ReactionBatcher } {
  return { ensureReactionBatcher: () => ({ forceFlush() {} }) };
}
