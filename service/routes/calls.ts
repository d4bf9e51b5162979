import { type Call, type CallInvite, runningCall } from "../data/calls.ts";
import { cancelInvite, endInvite, inviteOf, inviteToCall, inviteView } from "../data/changes/callInvites.ts";
import type { Json } from "../data/records.ts";
import { requireNoBlock } from "../data/rights.ts";
import { TRANSCRIPTION_MODELS } from "../data/transcriptionModels.ts";
import { contourOf, seconds } from "../data/views/calls.ts";
import { type Call as Asked, Refusal, type Route, route } from "../server/route.ts";
import { passInto } from "../socket-rules/calls.ts";
import { idOf, idsOf } from "./input.ts";
import { threadOf } from "./pathTargets.ts";

const CALL_PATHS = ["/streams/:stream/calls/:thread", "/calls/:thread"];

export const callRoutesOf = (method: string, below: string, handle: (asked: Asked) => unknown): Route[] =>
  CALL_PATHS.map((path) => route(method, path + below, handle));

const callIdOf = ({ body, query }: Asked) => idOf(body.call_id) ?? idOf(query.get("call_id"));

const callOf = (asked: Asked): Call => runningCall(asked.world, threadOf(asked), callIdOf(asked));

/** Null: it has ended, or another one goes on by now. */
function callIfRunning(asked: Asked): Call | null {
  const call = asked.world.calls.running.get(threadOf(asked).id);
  const wanted = callIdOf(asked);
  return call && (!wanted || wanted === call.id) ? call : null;
}

function accept(asked: Asked): Json {
  const { userId, world } = asked;
  const call = callOf(asked);
  const { thread } = call;
  requireNoBlock(world, thread, userId);
  const invite = inviteOf(call, userId);
  if (invite) endInvite(world, call, invite, "answered");
  return { call_id: call.id, contour: contourOf(thread), ...passInto(world, thread, userId) };
}

// A call that is over needs no answer any more: clients repeat this one until it is taken.
function decline(asked: Asked): Json {
  const call = callIfRunning(asked);
  const invite = call && inviteOf(call, asked.userId);
  if (invite) endInvite(asked.world, call, invite, "declined");
  return { status: invite ? "declined" : "already_closed" };
}

const MOST_INVITED = 20;
const MOST_REQUESTS = 10;
const REQUESTS_MS = 10_000;

function requirePatience({ requests }: Call, userId: string, now: number): void {
  const lately = (requests.get(userId) ?? []).filter((at) => at > now - REQUESTS_MS);
  const [first] = lately;
  if (first !== undefined && lately.length >= MOST_REQUESTS) {
    const headers = { "retry-after": String(seconds(first + REQUESTS_MS - now)) };
    throw new Refusal(429, "TOO_MANY_INVITES", { headers });
  }
  requests.set(userId, [...lately, now]);
}

function invite(asked: Asked): Json {
  const { body, userId, world } = asked;
  const call = callOf(asked);
  const groups = [idsOf(body.user_ids) ?? [], idsOf(body.digital_user_ids) ?? []];
  if (groups.some(({ length }) => length > MOST_INVITED)) throw new Refusal(400, "TOO_MANY_INVITES");
  requirePatience(call, userId, world.clock.now());
  const invites = groups.flat().map((id) => inviteToCall(world, call, userId, id));
  const expiries = [...call.invites.values()].map(({ expiresAt }) => expiresAt);
  return {
    call_id: call.id,
    expires_at: seconds(Math.max(world.clock.now(), ...expiries)),
    invites,
  };
}

function list(asked: Asked): Json {
  const call = callIfRunning(asked);
  return { call_id: call?.id ?? null, invites: [...(call?.invites.values() ?? [])].map(inviteView) };
}

/** Whom the caller himself has called, or the bots that are named. */
function cancelSeveral(asked: Asked): Json {
  const { body, query, userId, world } = asked;
  const named = query.get("digital_user_ids")?.split(",") ?? idsOf(body.digital_user_ids);
  const call = named ? callOf(asked) : callIfRunning(asked);
  const isMeant = ({ initiatorId, inviteeId }: CallInvite) =>
    named ? named.includes(inviteeId) : initiatorId === userId;
  const meant = [...(call?.invites.values() ?? [])].filter(isMeant);
  for (const { id } of meant) if (call) cancelInvite(world, call, id, userId);
  return {
    status: meant.length > 0 ? "cancelled" : "already_closed",
    ...(named ? { cancelled_digital_user_ids: meant.map(({ inviteeId }) => inviteeId) } : {}),
  };
}

function cancelOne(asked: Asked): Json {
  const call = callIfRunning(asked);
  if (!call) return { status: "already_closed" };
  cancelInvite(asked.world, call, asked.params.invite ?? "", asked.userId);
  return { status: "cancelled" };
}

export const callRoutes: Route[] = [
  ...callRoutesOf("POST", "/accept", accept),
  ...callRoutesOf("POST", "/decline", decline),
  ...callRoutesOf("POST", "/invites", invite),
  ...callRoutesOf("GET", "/invites", list),
  ...callRoutesOf("DELETE", "/invites", cancelSeveral),
  ...callRoutesOf("DELETE", "/invites/:invite", cancelOne),
  route("GET", "/calls/transcription/models", () => TRANSCRIPTION_MODELS, { feature: "call_automation" }),
];
