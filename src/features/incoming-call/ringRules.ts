import { isMutedNow } from "@/entities/team-overview/conversationState";
import { isDirectChat } from "@/entities/team-overview/peers";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import type { RingtoneOptions } from "@/shared/lib/sounds/ringtone";

/** How an invitation reaches the user. */
export interface IncomingCallKind {
  /** Busy: the user is in another call. */
  kind: "direct" | "group" | "busy";
  /** The conversation's notifications are off: the card comes without a sound. */
  isMuted: boolean;
}

interface InviteFacts {
  /** Undefined where the lists don't know the chat yet. */
  isDirectChat?: boolean;
  isBusy: boolean;
  isMuted: boolean;
}

export function classifyIncomingCall(
  { contour, title, initiatorName }: CallInvite,
  { isBusy, isMuted, ...known }: InviteFacts,
): IncomingCallKind {
  if (isBusy) return { kind: "busy", isMuted };
  const isDirect = contour === "chat" && (known.isDirectChat ?? (!title || title === initiatorName));
  return { kind: isDirect ? "direct" : "group", isMuted };
}

/** Null: it doesn't ring. */
export function ringPlanFor({ kind, isMuted }: IncomingCallKind): RingtoneOptions | null {
  if (isMuted) return null;
  return kind === "busy" ? { repeats: 1, quiet: true } : { repeats: kind === "direct" ? 5 : 1 };
}

export const canSilenceRing = (kind: IncomingCallKind): boolean => (ringPlanFor(kind)?.repeats ?? 0) > 1;

/** What the user's lists know of the conversation. */
export function conversationOfInvite(
  { chats, streams }: Pick<TeamOverviewSnapshot, "chats" | "streams">,
  { contour, threadId, streamId }: CallInvite,
) {
  const chat = contour === "chat" ? findRow(chats, threadId) : undefined;
  const muted = contour === "chat" ? chat : findRow(streams, streamId);
  return { name: chat?.name, isDirectChat: chat && isDirectChat(chat), isMuted: isMutedNow(muted?.state) };
}
