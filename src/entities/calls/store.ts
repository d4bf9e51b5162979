import { create } from "zustand";
import { conversationKey } from "@/entities/conversations/key";
import type { CallParticipant } from "@/shared/lib/call-media/callParticipant";
import type { CallDomain } from "@/shared/lib/call-media/identities";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { CallVersion, EndedCall } from "./freshness";

export interface CallTranscription {
  provider: string;
  model: string;
  languages: string[];
}

/** Where a call runs. Each workspace numbers its conversations anew; personal chats stand in none. */
export interface CalledThread {
  teamId?: string | null;
  threadId: string;
}

export const callKey = ({ teamId, threadId }: CalledThread): string =>
  conversationKey(teamId ?? "", threadId);

/** What this window knows of the call in a conversation. */
export interface CallEntry extends CallVersion, CalledThread {
  participants: readonly CallParticipant[];
  /** This window is in its media room. */
  isConnected: boolean;
  connectedAt?: number;
  isReconnecting?: boolean;
  /** The media room has told who is there, and knows it better than the service from then on. */
  hasLiveKitRoster?: boolean;
  createdAt: number;
  initiatorId?: string;
  teamId?: string;
  domain?: CallDomain;
  streamId?: string;
  startedAt?: number;
  isExpanded?: boolean;
  /** The user wants to join, and does so as soon as the conversation's topic is there. */
  pendingJoin?: boolean;
  pendingJoinAt?: number;
  isRecording?: boolean;
  isVideoRecording?: boolean;
  transcription?: CallTranscription | null;
  /** By user: how far a phone has been dialled. */
  phoneStates?: Readonly<Record<string, PhoneState>>;
  /** Whose page shows the call: that of a chat, or of a stream's thread. */
  surface?: "chat" | "thread";
  /** The call runs in the call window, which tells who is there. */
  hasWindowRoster?: boolean;
  /** Nothing was known of the call before the call window told of it. */
  windowSeeded?: boolean;
  /** What the service said meanwhile. */
  deferredServerRoster?: readonly CallParticipant[];
}

export interface PhoneState {
  state: string;
  reason: string | null;
  at: number;
}

/** By `callKey`. */
export interface Calls {
  calls: Readonly<Record<string, CallEntry>>;
  /** Conversations whose call the user has left in this window. */
  locallyEnded: ReadonlySet<string>;
  ended: Readonly<Record<string, EndedCall>>;
  /** Workspaces, and personal chats, whose running calls have been told: what is new there since has happened since. */
  listed: ReadonlySet<string>;
}

/** Changed only by what stands in `changes` and `windowRoster`, which load after the start. */
export const useCallStore = create<Calls>()(() => ({
  calls: {},
  locallyEnded: new Set(),
  ended: {},
  listed: new Set(),
}));

registerResetStep(() => useCallStore.setState(useCallStore.getInitialState()));
