import { useThreadDetailsQuery } from "@/entities/threads/queries";
import { useThreadDetailsTopic } from "@/entities/threads/realtime";
import { useTranscriptionModels } from "@/features/call-settings/useTranscriptionModels";
import { isSipIdentity } from "@/shared/lib/call-media/identities";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { type CalledPlace, type CallSession, callPlaceOf } from "./callSession";

interface TelephonyOptions extends CalledPlace {
  session: CallSession;
  canModerate: boolean;
  isPlaceAdmin: boolean;
}

export interface CallTelephonyControls {
  canModerate: boolean;
  canEndForEveryone: boolean;
  /** Somebody is there by phone, whose machine may ask for digits. */
  canSendDigits: boolean;
  /** Only where calls are filmed anyway. */
  canRecordVideo: boolean;
  isVideoRecording: boolean;
  isTranscribing: boolean;
}

/** What else can be done in a call where the workspace has an administration of calls; null where it has none. */
export function useCallTelephonyControls(options: TelephonyOptions): CallTelephonyControls | null {
  const { teamId, threadId, streamId, session, canModerate, isPlaceAdmin } = options;
  const { isAvailable } = useTranscriptionModels(teamId);
  const { resource } = callPlaceOf(options);
  const { data: about } = useThreadDetailsQuery(teamId, threadId, { streamId, resource });
  // Where the call has a window of its own, nothing else there hears that the chat's settings change.
  const token = useTeamTokenQuery(teamId || undefined).data;
  useThreadDetailsTopic({ teamId, threadId, streamId, resource, token });
  const { callSession: call, isCallConnected } = session;
  if (!isAvailable || !call || call.domain === "global") return null;
  const hasPhone = call.participants.some(({ id, isPhone }) => isPhone || isSipIdentity(id));
  return {
    canModerate,
    canEndForEveryone: isPlaceAdmin,
    canSendDigits: isCallConnected && hasPhone,
    canRecordVideo: canModerate && (about?.isCallVideoRecording ?? false),
    isVideoRecording: call.isVideoRecording ?? false,
    isTranscribing: Boolean(call.transcription),
  };
}
