import { getCallEntry } from "@/entities/calls/changes";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import type { CallNotice } from "@/features/call-feeds/createCallEventHandler";
import { appToast } from "@/shared/lib/toast";
import { callNoticeText, isModerationNews } from "./callNotices";
import type { CallDisconnect } from "./callSession";
import { joinedCall } from "./JoinedCall";

/** After these nobody can stay. */
const ROOM_IS_GONE = ["reset_by_admin", "max_duration", "single_participant_timeout", "bot_invites_closed"];

export interface NoticeListener {
  viewerId: string | null;
  onServerDisconnect: (why: CallDisconnect, threadId: string) => void;
}

/** Tells the viewer what others have done to him or to his call, and follows it. */
export function hearCallNotice(notice: CallNotice, { viewerId, onServerDisconnect }: NoticeListener): void {
  const { threadId } = notice;
  const call = joinedCall(threadId);
  const isViewer = (userId: string | null) => userId !== null && userId === viewerId;
  const text = callNoticeText(notice, {
    isViewer,
    isInitiator: isViewer(getCallEntry(threadId)?.initiatorId ?? null),
    nameOf: (userId) => teamMembersStore.getState().getMember(userId)?.name ?? null,
  });
  const action = notice.is === "left" ? "removed" : notice.is;
  const isModeration = ["muted", "unmuted", "removed"].includes(action);
  if (call && text && (!isModeration || isModerationNews(threadId, action))) appToast[text.kind](text.text);

  if (notice.is === "left" && isViewer(notice.userId)) {
    if (notice.removedBy) void call?.end("removed");
    else call?.noteLeft();
  }
  if (notice.is === "ended" && ROOM_IS_GONE.includes(notice.reason)) {
    if (call) void call.end("room-deleted");
    else onServerDisconnect("room-deleted", threadId);
  }
}
