import type { ThreadMessage } from "@/entities/messages/records";
import type { MessagesPlace } from "@/entities/messages/threadAdapter";

const LIMIT = 50;

/** As the service has it now. Where only pages can be asked for, it is found among the newest messages. */
export async function fetchMessage(
  { adapter, scope }: Pick<MessagesPlace, "adapter" | "scope">,
  messageId: string,
  signal?: AbortSignal,
): Promise<ThreadMessage | undefined> {
  const messages = adapter.fetchAroundPage
    ? (await adapter.fetchAroundPage(scope, { limit: LIMIT, around: messageId }, { signal })).messages
    : await adapter.fetchPage(scope, { limit: LIMIT }, { signal });
  return messages.find(({ id }) => id === messageId);
}
