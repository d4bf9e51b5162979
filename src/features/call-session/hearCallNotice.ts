import { getCallEntry } from "@/entities/calls/changes";
import { memberOfCall } from "@/entities/calls/memberOfCall";
import type { CalledThread } from "@/entities/calls/store";
import type { CallNotice } from "@/features/call-feeds/createCallEventHandler";
import { sleepWithSignal } from "@/shared/lib/async/abort";
import { isIdentityOfUser } from "@/shared/lib/call-media/identities";
import { appToast } from "@/shared/lib/toast";
import type { MemberId } from "@/shared/lib/wire/ids";
import { callEndTitle, callNoticeText, isCallNews, wasToldOfCall } from "./callNotices";
import type { CallDisconnect } from "./callSession";
import { joinedCall, wasJustPutOut } from "./JoinedCall";

/** After these nobody can stay. */
const ROOM_IS_GONE = ["reset_by_admin", "max_duration", "single_participant_timeout", "bot_invites_closed"];

export interface NoticeListener {
  /** Whose call it is; empty in the personal space. */
  teamId: string;
  viewerId: MemberId | null;
  onServerDisconnect: (why: CallDisconnect, place: CalledThread) => void;
}

/** Tells the viewer what others have done to him or to his call, and follows it. */
export function hearCallNotice(notice: CallNotice, listener: NoticeListener): void {
  const { teamId, viewerId, onServerDisconnect } = listener;
  const place = { teamId, threadId: notice.threadId };
  const call = joinedCall(place);
  const isViewer = (userId: MemberId | null) => userId !== null && userId === viewerId;
  const text = callNoticeText(notice, {
    isViewer,
    isInitiator: isViewer(getCallEntry(place)?.initiatorId ?? null),
    nameOf: (userId) => nameInCall(place, userId),
  });
  const what = notice.is === "recordingFailed" && notice.isVideo ? "videoFailed" : notice.is;
  // The media room may have closed before the event that tells who did it.
  const isConcerned = call !== null || wasJustPutOut(place);
  if (isConcerned && text && isCallNews(place, what)) appToast[text.kind](text.text);

  if (notice.is === "left" && isViewer(notice.userId)) {
    if (notice.removedBy) void call?.end("removed");
    else call?.noteLeft();
  }
  if (notice.is === "ended" && ROOM_IS_GONE.includes(notice.reason)) {
    if (call) void call.end("room-deleted");
    else onServerDisconnect("room-deleted", place);
  }
}

/** A personal call may be with somebody whom the workspace on screen doesn't know. */
function nameInCall(place: CalledThread & { teamId: string }, userId: MemberId): string | null {
  const person =
    memberOfCall(place.teamId, userId) ??
    getCallEntry(place)?.participants.find(({ id }) => isIdentityOfUser(id, userId));
  return person?.name ?? null;
}

const NAMED_MS = 1000;
/** The events that also tell who did it. */
const NAMING: Partial<Record<CallDisconnect, CallNotice["is"]>> = {
  removed: "left",
  "room-deleted": "ended",
};

/** Tells the user why he is out of his call, unless he hears in a moment who did it. */
export async function explainDisconnect(why: CallDisconnect, place: CalledThread): Promise<void> {
  if (!wasJustPutOut(place)) return;
  await sleepWithSignal(NAMED_MS);
  const naming = NAMING[why];
  const isExplained = naming !== undefined && wasToldOfCall(place, naming);
  if (!isExplained && isCallNews(place, why)) appToast.warning(callEndTitle(why));
}
