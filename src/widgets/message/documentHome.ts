import type { DocumentPlace } from "@/entities/documents/listApi";
import type { ThreadMessage } from "@/entities/messages/records";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import { foreignOriginOf } from "./messageFlags";

/**
 * A copy speaks of the documents of the chat that it was written in. Undefined: they are here. Null: most services
 * don't tell where a forwarded message comes from.
 */
export function documentHomeOf(message: ThreadMessage): DocumentPlace | null | undefined {
  if (message.mirror) {
    const { type, threadId, streamId } = message.mirror.place;
    return { threadId, streamId, resource: type === "chat" ? chatResourceKind() : "thread" };
  }
  const origin = foreignOriginOf(message);
  if (origin) return { threadId: origin.originId, streamId: origin.streamId };
  return message.forwardedMessageId ? null : undefined;
}
