/*
 * Reads the realtime payloads about invitations, both for the person who is called and for those
 * who watch how it goes with others. Payloads that call the viewer end up as one CallInvite,
 * whichever of the accepted spellings they use. An event on a conversation's own topic is first
 * checked against the viewer and then goes through the same parser. A payload without what it must
 * have gives null instead of an error.
 */
import { parseThreadTopic } from "@/shared/lib/addresses/topics";
import {
  CALL_INVITE_DEFAULT_TTL_MS,
  type CallInvite,
  inviteId,
  inviteTime,
} from "@/shared/lib/callWindow/callInvite";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { filledText, id, kind, memberId, record, text, url, whole } from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { contour } from "./records";

/** Some services name the caller in an object of its own, some beside the rest. */
const parseInitiator = record({
  initiatorName: text("name", "initiator_name").or(""),
  initiatorAvatarUrl: url("avatar_url", "initiator_avatar_url").orNull,
  initiatorIsBot: whole((wire) => (wire.kind ?? wire.initiator_kind) === "digital_user"),
});

/**
 * The call and the thread have no fallback, so a payload lacking either is refused as a whole. A
 * blank call id counts as lacking.
 */
const parseInvite = record({
  callId: inviteId("call_id"),
  threadId: id("thread_id"),
  inviteId: inviteId("invite_id").orNull,
  streamId: inviteId("stream_id").orNull,
  contour: contour("contour").orNull,
  title: text("title", "thread_title").or(""),
  createdAt: inviteTime("created_at").orNull,
  expiresAt: inviteTime("expires_at").orNull,
});

/** "call_invite": somebody calls the user. */
export function parseCallInvite(payload: unknown, teamId: string): CallInvite | null {
  const sent = parseInvite(payload);
  if (!sent) return null;
  // The two times are taken out because the result carries only the end worked out from them.
  const { createdAt, expiresAt, ...invite } = sent;
  const { initiator, initiator_name, initiator_avatar_url, initiator_kind } = asRecord(payload) ?? {};
  // The flat fields come first, so the initiator's own object wins where both use the same key.
  // Spreading a missing object adds nothing.
  const caller = { initiator_name, initiator_avatar_url, initiator_kind, ...asRecord(initiator) };
  // The order of the spreads matters: the empty caller stands before the parsed one and remains if
  // that is null. Without a contour, a stream id of 3 makes it "stream" and no stream id makes it
  // "chat". Without an end, the default time is counted from the creation, or from now if that is
  // missing too.
  return {
    ...invite,
    teamId,
    initiatorName: "",
    initiatorAvatarUrl: null,
    initiatorIsBot: false,
    ...parseInitiator(caller),
    streamId: normalizeWireId(invite.streamId),
    contour: invite.contour ?? (invite.streamId ? "stream" : "chat"),
    expiresAtMs: expiresAt ?? (createdAt ?? Date.now()) + CALL_INVITE_DEFAULT_TTL_MS,
  };
}

/** "call_invite_created" on a conversation's own topic, as far as it calls the viewer. */
export function parseOwnCreatedInvite(
  { topic, payload }: Pick<TopicEvent, "topic" | "payload">,
  { teamId, viewerId }: { teamId: string; viewerId: MemberId | null },
): CallInvite | null {
  const place = parseThreadTopic(topic);
  // Invitations of other people arrive on the same topic and must not ring here. An unreadable
  // status has no user and is turned away by the same comparison.
  if (!place || viewerId === null || parseInviteStatus(payload)?.userId !== viewerId) return null;
  const { threadId, streamId, contour } = place;
  // The place comes last so that the topic decides it, whatever the payload says. It is written in
  // wire names because the parser expects an unparsed payload.
  return parseCallInvite({ ...asRecord(payload), thread_id: threadId, stream_id: streamId, contour }, teamId);
}

/** "call_invite_cancelled": it need not ring any more. */
export const parseCancelledInvite = record({
  callId: inviteId("call_id"),
  inviteId: inviteId("invite_id").orNull,
  reason: filledText("reason").orNull,
});

/** "call_invite_created" and "call_invite_closed": how it goes with somebody who is called. */
export const parseInviteStatus = record({
  userId: memberId("user_id"),
  status: filledText("status", "reason").optional,
  inviteId: inviteId("invite_id").optional,
  initiatorId: kind((sent) => normalizeWireId(asRecord(sent)?.id ?? sent))("initiator", "initiator_id")
    .optional,
  expiresAtMs: inviteTime("expires_at").or(0),
});

/** "call_invite_push": whether the devices of who is called are woken. */
export const parseInvitePush = record({
  userId: memberId("user_id"),
  inviteId: inviteId("invite_id").optional,
  pushNotOrdered: whole(({ push }) => asText(push)?.toLowerCase() === "not_ordered"),
});
