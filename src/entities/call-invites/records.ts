/*
 * Describes what the service answers about links, guests, memberships and invitations, and turns
 * it into records with settled names and defaults. A field with a fallback may be missing; one
 * without must be there for the record to count. Types are derived from the parsers, so changing a
 * field here changes it for whoever uses the record.
 */
import { inviteId, inviteTime } from "@/shared/lib/callWindow/callInvite";
import { asFilledText, asNumeric, asRecord } from "@/shared/lib/wire/fields";
import {
  filledText,
  flag,
  id,
  kind,
  listOf,
  memberId,
  number,
  type Parsed,
  record,
  text,
  whole,
} from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** Whether a chat of the workspace or a stream's thread is called; also "chat_thread" is a chat. */
export const contour = kind((value) => {
  // "chat_thread" and "Chat" both give "chat", and any other filled text gives "stream". Empty
  // text gives null, which leaves the choice to the fallback of the field.
  const sent = asFilledText(value);
  return sent === null ? null : /^chat/i.test(sent) ? "chat" : "stream";
});

/** A link that lets people into the calls of a conversation. */
export type CallShareKey = Parsed<typeof parseCallShareKey>;
export const parseCallShareKey = record({
  key: filledText("key"),
  url: text("url").or(""),
  expiredAtMs: number("expired_at").or(0),
  createdBy: memberId("created_by").orNull,
  createdAtMs: number("created_at").or(0),
});

/**
 * Shared by the link, guest and membership records. Unlike the parser above, this contour accepts
 * only the exact word "stream" and takes everything else for a chat.
 */
const linkedPlace = {
  threadId: id("thread_id").or(""),
  contour: kind((value) => (value === "stream" ? value : null))("contour").or("chat"),
  streamId: id("stream_id").orNull,
  callActive: flag("call_active").or(false),
};

export const parseCallLinkKeyInfo = record({
  ...linkedPlace,
  resolved: flag("resolved").or(false),
  expired: flag("expired").or(false),
  /** Of the region that holds the key, when it isn't this one. */
  apiBase: text("api_base").or(""),
  wsBase: text("ws_base").or(""),
  title: text("title").or(""),
});

/**
 * A guest is of no use without id and token, so these two have no fallback.
 */
export const parseCallGuest = record({
  ...linkedPlace,
  guestId: id("guest_id"),
  guestToken: filledText("guest_token"),
  expiresAtMs: inviteTime("expires_at").or(0),
  wsBase: text("ws_base").or(""),
});

/**
 * Only the exact word "member" makes a member; an unknown or missing role is read as guest.
 */
export const parseCallMembership = record({
  ...linkedPlace,
  role: kind((value) => (value === "member" ? value : null))("role").or("guest"),
  callId: inviteId("call_id").orNull,
});

export const parseAcceptedCall = record({
  callId: inviteId("call_id").orNull,
  contour: contour("contour").or("stream"),
  roomName: text("room_name").or(""),
  wsUrl: text("ws_url").or(""),
  token: text("token").or(""),
  inviteReason: kind((invite) => asFilledText(asRecord(invite)?.reason))("invite").orNull,
});

export type InviteOutcome = Parsed<typeof parseOutcome>;
/**
 * Users and bots share one list. An entry without a user id is a bot, and its id is then taken
 * from the other field. A missing status counts as "ringing".
 */
const parseOutcome = record({
  userId: memberId("user_id", "digital_user_id"),
  isBot: whole((wire) => !normalizeWireId(wire.user_id)),
  status: filledText("status").or("ringing"),
  /** Bots' invitations tell it as a date. */
  expiresAtMs: kind((value) => {
    // A number is taken as seconds: 1777636800 becomes 1777636800000. Other text is parsed as a
    // date, and when that gives NaN the null leads to 0, meaning that no end is known.
    const seconds = asNumeric(value);
    return seconds === null ? Date.parse(asFilledText(value) ?? "") || null : seconds * 1000;
  })("expires_at").or(0),
});

/**
 * The end given here serves outcomes that have none of their own.
 */
export const parseSentInvites = record({
  callId: inviteId("call_id").orNull,
  expiresAtMs: inviteTime("expires_at").or(0),
  outcomes: listOf(parseOutcome)("invites").or([]),
});

/** Somebody who is being called into a call. */
export const parsePendingInvite = record({
  inviteId: inviteId("invite_id").orNull,
  userId: memberId("user_id", "digital_user_id"),
  initiatorId: memberId("initiator_id").orNull,
  expiresAtMs: inviteTime("expires_at").or(0),
});
