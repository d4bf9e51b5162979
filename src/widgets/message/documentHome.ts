import type { DocumentPlace } from "@/entities/documents/listApi";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";

/**
 * A copy speaks of the documents of the chat that it was written in. Undefined: they are here. Null: most services
 * don't tell where a forwarded message comes from.
 */
export function documentHomeOf({
  mirror,
  forwardedThreadOrigin: origin,
  forwardedMessageId,
}: Pick<ThreadMessageView, "mirror" | "forwardedThreadOrigin" | "forwardedMessageId">):
  | DocumentPlace
  | null
  | undefined {
  if (mirror) {
    const { type, threadId, streamId } = mirror.place;
    return { threadId, streamId, resource: type === "chat" ? chatResourceKind() : "thread" };
  }
  if (origin) return { threadId: origin.id, streamId: origin.stream?.id };
  return forwardedMessageId ? null : undefined;
}
