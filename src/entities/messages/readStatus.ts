import type { MemberId } from "@/shared/lib/wire/ids";
import type { MessageRead, ThreadMessage } from "./records";

/** The viewer's own message is "read" as soon as somebody else has read it. */
export function deriveReadStatus({
  status,
  authorId,
  viewerId,
  reads,
}: {
  status: ThreadMessage["status"];
  authorId: MemberId;
  viewerId: MemberId | null | undefined;
  reads?: readonly Pick<MessageRead, "userId">[] | null;
}): ThreadMessage["status"] {
  if (status === "pending" || status === "failed" || !viewerId || authorId !== viewerId) return status;
  return reads?.some(({ userId }) => userId !== viewerId) ? "read" : status;
}
