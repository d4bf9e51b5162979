import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";

type Id = string | number;
type MaybeId = Id | null | undefined;

/** Loads a conversation while the pointer rests on its row. */
export interface HoverPrefetch {
  thread(
    teamId: string | null | undefined,
    threadId: MaybeId,
    streamId?: MaybeId,
    resource?: ThreadResource,
  ): void;
  chat(teamId: string | null | undefined, chatId: MaybeId): void;
  channel(teamId: string | null | undefined, channelId: MaybeId, threadId: MaybeId): void;
}

export function useHoverPrefetch(): HoverPrefetch {
  return { thread() {}, chat() {}, channel() {} };
}
