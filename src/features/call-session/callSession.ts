import type { CallPlace } from "@/entities/call-invites/api";
import type { CallEntry } from "@/entities/calls/store";
import { isPersonalThreadKey } from "@/entities/personal-chats/threadKey";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import type { CallDomain } from "@/shared/lib/call-media/identities";
import type { CallWindowPlace } from "@/shared/lib/callWindow/messages";

/** The conversation whose call is shown. */
export interface CallConversation extends CallWindowPlace {
  /** Empty in the personal space. */
  teamId: string;
  streamId: string | null;
  title: string;
  /** He enters it with his microphone off. */
  isSilent?: boolean;
}

export type CalledPlace = Omit<CallConversation, "title">;

/** The same for the service. */
export const callPlaceOf = ({ teamId, threadId, streamId, kind }: CalledPlace): CallPlace => ({
  teamId,
  threadId,
  streamId,
  resource: kind === "chat" ? chatResourceKind() : "thread",
});

export const callDomainOf = (threadId: string): CallDomain =>
  isPersonalThreadKey(threadId) ? "global" : "team";

/** Why others have ended this window's part in a call. */
export type CallDisconnect = "duplicate-identity" | "removed" | "room-deleted";

/** What a call's screen can do in it. Whatever fails has told the user why. */
export interface CallCommands {
  /** Whether the user hears the others; they see it. Fails when the service doesn't take it. */
  setParticipantAudioMuted(isMuted: boolean): Promise<void>;
  muteParticipant(participantId: string, isMuted: boolean): Promise<void>;
  kickParticipant(participantId: string): Promise<void>;
  setRecording(isOn: boolean, kind: "audio" | "video"): Promise<void>;
  setTranscription(isOn: boolean): Promise<void>;
  endCallForEveryone(): Promise<void>;
  /** Up to 32 of 0-9, *, # and A-D; false: not sent. */
  sendDtmf(digits: string): Promise<boolean>;
}

/** The call of one conversation, and this window's part in it. */
export interface CallSession extends CallCommands {
  callSession: CallEntry | undefined;
  isCallConnected: boolean;
  isCallInitiator: boolean;
  /** The service can be told something. */
  isSignalingReady: boolean;
  /** What it said when it refused the conversation, or null. */
  signalingError: unknown;
  /** Joins a call that is known; `beginCall` also makes a new one. Fails after it has told the user why. */
  connectToCall(options?: { isSilent?: boolean }): Promise<void>;
  /** Doesn't wait for the service. */
  leaveCall(): Promise<void>;
  /** For a window that closes afterwards: its last word must get through. */
  leaveCallAndFlush(): Promise<void>;
}
