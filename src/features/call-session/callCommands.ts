/*
 * Builds what a call's screen can do in one conversation's call. A command looks up this window's
 * JoinedCall when it is used, sends an event along its line and changes the call store once the
 * service has answered. A refusal arrives as a thrown error, whose reason picks the text of a
 * toast; setParticipantAudioMuted is the exception and lets it through to its caller.
 */
import { callActionErrorMessage } from "@/entities/call-invites/texts";
import { getCallEntry, setCallMedia } from "@/entities/calls/changes";
import { readTranscription } from "@/entities/calls/snapshots";
import type { CalledThread } from "@/entities/calls/store";
import { userIdFromParticipantId } from "@/shared/lib/call-media/identities";
import { translate } from "@/shared/lib/i18n/translate";
import { appToast } from "@/shared/lib/toast";
import { toWireId } from "@/shared/lib/wire/wireId";
import { callErrorReason } from "./callLine";
import { isCallNews } from "./callNotices";
import type { CallCommands } from "./callSession";
import { joinedCall } from "./JoinedCall";

/** Recorders and transcribers take a while to come into the room. */
const SLOW = { timeoutMs: 20_000 };
/**
 * Capital letters only: "12#A" passes, "12a" doesn't.
 */
const DIGITS = /^[\d*#A-D]{1,32}$/;
/** The service normally ends the call for this window too. */
const END_CHECK_MS = 3000;

/** What can be done in the call of a conversation while this window is in it; otherwise nothing happens. */
export function callCommands(place: CalledThread): CallCommands {
  // Resolves to undefined when this window isn't in the call. An accepted push gives a record,
  // perhaps an empty one, so a truthy answer means that the service took it.
  const tell = async (...what: Parameters<NonNullable<ReturnType<typeof joinedCall>>["tell"]>) =>
    joinedCall(place)?.tell(...what);
  // Read at the moment of sending; while the store knows no call id, the key is left out.
  const about = () => {
    const callId = getCallEntry(place)?.callId;
    return callId ? { call_id: callId } : {};
  };

  // The parameter hides the about() above, so these events carry no call_id.
  async function moderate(event: string, participantId: string, about: { muted?: boolean }): Promise<void> {
    // Agents and channels can't be moderated so.
    const userId = userIdFromParticipantId(participantId);
    if (!userId) return;
    try {
      await tell(event, { user_id: toWireId(userId), ...about });
    } catch (error) {
      appToast.error(translate(moderationErrorKey(callErrorReason(error), about.muted)));
    }
  }

  return {
    // Nothing is caught here: the caller has to learn that the others don't see the change.
    async setParticipantAudioMuted(muted) {
      await tell("call_set_audio_muted", { muted });
    },
    muteParticipant: (participantId, muted) => moderate("call_participant_mute", participantId, { muted }),
    kickParticipant: (participantId) => moderate("call_participant_kick", participantId, {}),
    async setRecording(isOn, kind) {
      try {
        const answer = await tell(isOn ? "call_recording_start" : "call_recording_stop", { kind }, SLOW);
        if (answer)
          setCallMedia(place, kind === "video" ? { isVideoRecording: isOn } : { isRecording: isOn });
      } catch (error) {
        appToast.error(callActionErrorMessage(callErrorReason(error), "recording"));
      }
    },
    async setTranscription(isOn) {
      try {
        const answer = await tell(isOn ? "call_transcription_start" : "call_transcription_stop", {}, SLOW);
        if (answer) setCallMedia(place, { transcription: isOn ? readTranscription(answer) : null });
      } catch (error) {
        appToast.error(callActionErrorMessage(callErrorReason(error), "transcription"));
      }
    },
    // The result of isCallNews is dropped; it is called for its record, which keeps "room-deleted"
    // from counting as news for five seconds. It must come before the push, as the news may arrive
    // ahead of the answer.
    async endCallForEveryone() {
      // The user needn't be told what he does himself.
      isCallNews(place, "room-deleted");
      try {
        await tell("call_end", about());
        // The call is looked up again when the timer fires, so a window that is out by then has
        // nothing to end.
        setTimeout(() => void joinedCall(place)?.end("room-deleted"), END_CHECK_MS);
      } catch (error) {
        const reason = callErrorReason(error);
        // The service holds the call to be over already, so the window goes out without an error.
        if (reason === "NO_ACTIVE_CALL") await joinedCall(place)?.end("room-deleted");
        else appToast.error(callActionErrorMessage(reason, "reset"));
      }
    },
    async sendDtmf(digits) {
      if (!DIGITS.test(digits)) return false;
      try {
        // Undefined means that nothing was sent, hence false.
        return (await tell("call_dtmf_send", { ...about(), digits })) !== undefined;
      } catch (error) {
        appToast.error(callActionErrorMessage(callErrorReason(error), "dtmf"));
        return false;
      }
    },
  };
}

/**
 * Keys are in capitals because callErrorReason returns them so.
 */
const MODERATION_ERRORS: Partial<Record<string, string>> = {
  ACCESS_DENIED: "call.moderation.accessDenied",
  PARTICIPANT_NOT_FOUND: "call.moderation.participantGone",
  CALL_OWNER_UNAVAILABLE: "call.moderation.tryAgain",
};

/** Without `isMuted` somebody was to be removed. */
function moderationErrorKey(reason: string | null, isMuted?: boolean): string {
  const known = MODERATION_ERRORS[reason ?? ""];
  if (known) return known;
  // Compared with undefined, since false stands for a failed unmuting.
  if (isMuted === undefined) return "call.moderation.kickError";
  return isMuted ? "call.moderation.muteError" : "call.moderation.unmuteError";
}
