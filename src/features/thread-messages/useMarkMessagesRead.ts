import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { PushEvent } from "@/shared/lib/realtime/topicEvents";

/** True: nothing is left to do. `refresh` reports ids again that were reported before. */
export type MarkMessagesRead = (ids: string[], options?: { refresh?: boolean }) => Promise<boolean>;

export function useMarkMessagesRead(
  _thread: { threadId: string | number | null | undefined; adapter: ThreadAdapter },
  _connection: { messageTopic: string | null; pushEvent: PushEvent; joinCount: number },
): { markMessagesRead: MarkMessagesRead } {
  return { markMessagesRead: async () => false };
}
