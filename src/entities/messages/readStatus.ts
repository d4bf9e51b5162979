import { wireIdsEqual } from "@/shared/lib/wire/wireId";
import type { MessageRead, ThreadMessage } from "./records";

/** The viewer's own message is "read" as soon as somebody else has read it. */
export function deriveReadStatus({
  status,
  authorId,
  viewerId,
  reads,
}: {
  status: ThreadMessage["status"];
  authorId: unknown;
  viewerId: unknown;
  reads?: readonly Pick<MessageRead, "userId">[] | null;
}): ThreadMessage["status"] {
  if (status === "pending" || status === "failed" || !wireIdsEqual(authorId, viewerId)) return status;
  return reads?.some(({ userId }) => !wireIdsEqual(userId, viewerId)) ? "read" : status;
}
