import type { DocumentPlace } from "@/entities/documents/listApi";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";

/** A copy speaks of the documents of the chat that it was written in. Undefined: they are here. */
export function documentHomeOf({
  mirror,
  forwardedThreadOrigin: origin,
}: Pick<ThreadMessageView, "mirror" | "forwardedThreadOrigin">): DocumentPlace | undefined {
  if (mirror) {
    const { type, threadId, streamId } = mirror.place;
    return { threadId, streamId, resource: type === "chat" ? chatResourceKind() : "thread" };
  }
  return origin && { threadId: origin.id, streamId: origin.stream?.id };
}
