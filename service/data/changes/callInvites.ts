import { Refusal } from "../../server/route.ts";
import { type Call, type CallInvite, managesCall } from "../calls.ts";
import { newId } from "../ids.ts";
import type { Json } from "../records.ts";
import { accessDenied, requireNoBlock, seesThread } from "../rights.ts";
import { userTopic } from "../topics.ts";
import { contourOf, inviteeOf, seconds } from "../views/calls.ts";
import { threadTitle } from "../views/chats.ts";
import { personView } from "../views/people.ts";
import type { World } from "../world.ts";
import { tellCall } from "./callEvents.ts";
import { pushInvite } from "./pushes.ts";

const RINGS_MS = 45_000;

export const inviteOf = ({ invites }: Call, inviteeId: string): CallInvite | undefined =>
  [...invites.values()].find((invite) => invite.inviteeId === inviteeId);

/** Calls a person or a bot into the call; returns how that went. */
export function inviteToCall(world: World, call: Call, by: string, inviteeId: string): Json {
  const { bots, clock } = world;
  const isBot = bots.has(inviteeId);
  const known = inviteOf(call, inviteeId);
  const refusal = known ? null : whyNot(world, call, by, inviteeId);
  const invite = known ?? (refusal ? null : ring(world, call, by, inviteeId));
  return {
    ...(isBot ? { digital_user_id: inviteeId } : { user_id: inviteeId }),
    status: refusal ?? (known ? "already_ringing" : "ringing"),
    expires_at: seconds(invite?.expiresAt ?? clock.now()),
  };
}

function whyNot(world: World, { people, thread }: Call, by: string, inviteeId: string): string | null {
  if (people.has(inviteeId) || people.has(`ai-agent-${inviteeId}`)) return "already_in_call";
  if (world.bots.has(inviteeId)) {
    return thread.bots.some(({ id }) => id === inviteeId) ? null : "not_in_thread";
  }
  if (!world.people.has(inviteeId)) return "unreachable";
  if (!seesThread(world, thread, inviteeId)) {
    return thread.type === "STREAM_THREAD" ? "no_access" : "not_in_thread";
  }
  try {
    requireNoBlock(world, thread, by);
    return null;
  } catch {
    return "unreachable";
  }
}

function ring(world: World, call: Call, by: string, inviteeId: string): CallInvite {
  const { bots, clock, publisher, script } = world;
  const { thread } = call;
  const createdAt = clock.now();
  const invite: CallInvite = {
    id: newId(),
    inviteeId,
    isBot: bots.has(inviteeId),
    initiatorId: by,
    createdAt,
    expiresAt: createdAt + RINGS_MS,
    undoEnd: world.later(RINGS_MS, () => endInvite(world, call, invite, "expired")),
  };
  call.invites.set(invite.id, invite);
  call.hasRung = true;
  const initiator = { ...personView(world, by), kind: "user" };
  const times = { created_at: seconds(createdAt), expires_at: seconds(invite.expiresAt) };
  if (!invite.isBot) {
    publisher.tell(inviteeId, userTopic(thread), "call_invite", {
      call_id: call.id,
      thread_id: thread.id,
      stream_id: thread.placements[0]?.streamId ?? null,
      contour: contourOf(thread),
      invite_id: invite.id,
      title: threadTitle(world, thread, inviteeId),
      initiator,
      ...times,
    });
    pushInvite(world, call, invite, "call_invite");
  }
  const about = { user_id: inviteeId, invite_id: invite.id };
  tellCall(world, call, "call_invite_created", { ...about, initiator, status: "ringing", ...times });
  tellCall(world, call, "call_invite_push", { ...about, push: "ordered" });
  script.ring?.(world, call, invite);
  return invite;
}

export type InviteEnd = "answered" | "declined" | "cancelled" | "expired" | "call_ended";

/** The invite stops ringing everywhere. */
export function endInvite(world: World, call: Call, invite: CallInvite, status: InviteEnd): void {
  if (!call.invites.delete(invite.id)) return;
  invite.undoEnd();
  const { id, inviteeId, isBot } = invite;
  tellCall(world, call, "call_invite_closed", { user_id: inviteeId, invite_id: id, status });
  if (isBot) return;
  world.publisher.tell(inviteeId, userTopic(call.thread), "call_invite_cancelled", {
    call_id: call.id,
    invite_id: id,
    reason: status,
  });
  pushInvite(world, call, invite, "call_invite_cancelled");
}

/** By the one who has called, or by those who manage the call. */
export function cancelInvite(world: World, call: Call, inviteId: string, by: string): void {
  const invite = call.invites.get(inviteId);
  if (!invite) throw new Refusal(404, "INVITE_NOT_FOUND");
  if (invite.initiatorId !== by && !managesCall(world, call, by)) throw accessDenied();
  endInvite(world, call, invite, "cancelled");
}

export const inviteView = (invite: CallInvite): Json => ({
  invite_id: invite.id,
  ...inviteeOf(invite),
  initiator_id: invite.initiatorId,
  expires_at: seconds(invite.expiresAt),
});
