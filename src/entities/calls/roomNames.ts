import { callMedia } from "@/shared/lib/call-media/callMedia";
import { isUuid } from "@/shared/lib/wire/wireId";
import { getCallEntry } from "./changes";

export interface CallRoom {
  kind: "global-dm" | "team";
  threadId: string;
}

/** "global-thread-5" is that of a personal chat; "team-1-thread-5", "thread-5" and "thread-{uuid}" are the others. */
export function parseCallRoomName(name: string | null): CallRoom | null {
  const [, place, threadId = ""] = /^(global-|team-.*-)?thread-([^-].*)$/s.exec(name ?? "") ?? [];
  const isNumber = /^\d+$/.test(threadId);
  if (place === "global-") return isNumber ? { kind: "global-dm", threadId } : null;
  return isNumber || (!place && isUuid(threadId)) ? { kind: "team", threadId: threadId.toLowerCase() } : null;
}

/** The call is over: whoever is in its media room would sit there alone. */
export function disconnectIfInRoom(room: CallRoom): void {
  const current = parseCallRoomName(callMedia.roomName);
  const isThere = current?.kind === room.kind && current.threadId === room.threadId;
  if (isThere && getCallEntry(room.threadId)?.isConnected) void callMedia.disconnect().catch(() => {});
}
