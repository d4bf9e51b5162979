/*
 * Decides what a viewer is told about his call. callNoticeText turns an event into a translated
 * text or null, and callEndTitle words the end of a call. isCallNews and wasToldOfCall share one
 * map of times for the whole module, keyed by call and kind of event, so that callers can drop
 * repeats.
 */
import { type CalledThread, callKey } from "@/entities/calls/store";
import type { CallNotice } from "@/features/call-feeds/createCallEventHandler";
import { translate } from "@/shared/lib/i18n/translate";
import type { MemberId } from "@/shared/lib/wire/ids";
import type { CallDisconnect } from "./callSession";

interface NoticeView {
  isViewer(userId: MemberId | null): boolean;
  isInitiator: boolean;
  nameOf(userId: MemberId): string | null;
}

interface NoticeText {
  kind: "info" | "warning" | "error";
  text: string;
}

const MODERATION = {
  muted: "call.moderation.mutedBy",
  unmuted: "call.moderation.unmutedBy",
  removed: "call.moderation.removedBy",
};

/** What the viewer is told of an event in his call; null: it isn't his concern. */
export function callNoticeText(notice: CallNotice, view: NoticeView): NoticeText | null {
  const { isViewer, isInitiator, nameOf } = view;
  // A member without a known name gets the general word for a participant.
  const moderated = (how: keyof typeof MODERATION, by: string): NoticeText => ({
    kind: "warning",
    text: translate(MODERATION[how], { name: nameOf(by) ?? translate("call.participantFallback") }),
  });
  switch (notice.is) {
    case "muted":
    case "unmuted":
      return isViewer(notice.userId) ? moderated(notice.is, notice.mutedBy) : null;
    case "left":
      // Without removedBy he went by himself, which needs no notice.
      return notice.removedBy && isViewer(notice.userId) ? moderated("removed", notice.removedBy) : null;
    case "ended": {
      // Other reasons, such as "max_duration", give no text here, nor does a reset by the viewer
      // himself.
      if (notice.reason !== "reset_by_admin" || isViewer(notice.endedBy)) return null;
      // Stays empty when nobody is named or the name isn't known; the text then speaks of an
      // administrator.
      const name = notice.endedBy && nameOf(notice.endedBy);
      return {
        kind: "info",
        text: name
          ? translate("Звонок завершён для всех: {{name}}", { name })
          : translate("Администратор завершил звонок для всех"),
      };
    }
    case "recordingFailed":
      // The failure goes to whoever started the recording; with no starter given, to the call's
      // initiator. Started by "2", it is null for viewer "1", even if he began the call.
      if (notice.startedBy ? !isViewer(notice.startedBy) : !isInitiator) return null;
      return { kind: "error", text: translate(recordingFailure(notice)) };
    case "transcriptionLost":
      return isInitiator ? { kind: "error", text: translate("Расшифровка неожиданно остановилась") } : null;
  }
}

function recordingFailure({ isVideo, reason }: { isVideo: boolean; reason: string }): string {
  // "rejected" means that it never began; any other reason is worded as a break.
  if (reason === "rejected") return isVideo ? "Запись видео не началась" : "Запись звука не началась";
  return isVideo ? "Запись видео прервалась" : "Запись звука прервалась";
}

/**
 * "room-deleted" has no entry and gets the general title, like a call that the user left himself.
 */
const ENDS: Partial<Record<CallDisconnect, string>> = {
  "duplicate-identity": "call.otherDevice.joined",
  removed: "call.moderation.removedGeneric",
};

/** What stands in the place of a call that is over; without `why` the user has left it himself. */
export const callEndTitle = (why?: CallDisconnect): string =>
  translate((why && ENDS[why]) ?? "callWindow.ended");

const REPEAT_MS = 5000;
const told = new Map<string, number>();

/** What the user has been told of a call just now. */
export const wasToldOfCall = (place: CalledThread, what: string, now = Date.now()): boolean =>
  now - (told.get(`${callKey(place)}:${what}`) ?? Number.NEGATIVE_INFINITY) < REPEAT_MS;

/** Each event comes on two topics. */
export function isCallNews(place: CalledThread, what: string, now = Date.now()): boolean {
  // A repeat doesn't renew the time: of events at 0, 4 and 6 s, the first and the last are news.
  if (wasToldOfCall(place, what, now)) return false;
  // Uses the same limit as wasToldOfCall, so it drops just the records that no longer count and
  // keeps the map small.
  for (const [old, at] of told) if (now - at >= REPEAT_MS) told.delete(old);
  told.set(`${callKey(place)}:${what}`, now);
  return true;
}
