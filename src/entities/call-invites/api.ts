/*
 * Talks to the service about calling people into a call: answering, inviting, cancelling, and
 * sharing links. Requests about a conversation's call go through `requestCalls`, which builds the
 * thread's path and unwraps `data`; link requests build their address with `linkBase`, since the
 * key may be held in another region. Answers are then read by the parsers from `records`.
 * Resolving a link and joining as a guest may each be repeated once at the region the service
 * names.
 */
import { getTeamApiBase } from "@/shared/config/apiBase";
import { type ThreadResource, threadCallsPath } from "@/shared/lib/addresses/threadPaths";
import { ApiError } from "@/shared/lib/http/ApiError";
import { recordIn } from "@/shared/lib/http/answer";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { requestTeam, requestTeamPath, type TeamCall } from "@/shared/lib/session/requestTeam";
import { asFilledText, asRecord, parseList, type WireRecord } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { normalizeWireId, toWireId } from "@/shared/lib/wire/wireId";
import {
  type CallShareKey,
  parseAcceptedCall,
  parseCallGuest,
  parseCallLinkKeyInfo,
  parseCallMembership,
  parseCallShareKey,
  parsePendingInvite,
  parseSentInvites,
} from "./records";

/** The conversation whose call it is. */
export interface CallPlace {
  teamId: string;
  threadId: string;
  streamId?: string | null;
  resource?: ThreadResource;
}

/** Without a call id the running call is meant. */
export async function acceptCall(place: CallPlace, callId?: string | null) {
  const answer = await requestCalls(place, "/accept", { method: "POST", body: aboutCall(callId) });
  return recordIn(answer, parseAcceptedCall, "/accept");
}

/**
 * Gives "already_closed" if the service says so, otherwise "declined", so a late answer isn't an
 * error for the caller.
 */
export async function declineCall(place: CallPlace, callId?: string | null) {
  return closedOr(
    "declined",
    await requestCalls(place, "/decline", { method: "POST", body: aboutCall(callId) }),
  );
}

export interface Invitees {
  userIds?: readonly MemberId[];
  botIds?: readonly string[];
}

export async function sendCallInvites(
  place: CallPlace,
  { userIds = [], botIds = [] }: Invitees,
  callId?: string | null,
) {
  // `user_ids` is left out only when just bots are invited. With bots alone the body has
  // `digital_user_ids`; with nobody at all it still has an empty `user_ids`.
  const body = {
    ...(userIds.length > 0 || botIds.length === 0 ? { user_ids: userIds.map(toWireId) } : {}),
    ...(botIds.length > 0 ? { digital_user_ids: botIds } : {}),
    ...aboutCall(callId),
  };
  const answer = await requestCalls(place, "/invites", { method: "POST", body });
  return recordIn(answer, parseSentInvites, "/invites");
}

export async function listCallInvites(place: CallPlace, signal?: AbortSignal) {
  const answer = await requestCalls(place, "/invites", { signal });
  return parseList(answer.invites, parsePendingInvite);
}

/** Those that the user has sent. */
export async function cancelAllCallInvites(place: CallPlace): Promise<void> {
  await requestCalls(place, "/invites", { method: "DELETE" });
}

export async function cancelCallInvite(place: CallPlace, inviteId: string, callId?: string | null) {
  // The call id travels in the query here, as this DELETE is sent without a body. With no call id
  // `queryOf` adds nothing, not even a "?".
  const path = `/invites/${encodeURIComponent(inviteId)}${queryOf(aboutCall(callId))}`;
  return closedOr("cancelled", await requestCalls(place, path, { method: "DELETE" }));
}

export async function cancelBotCallInvites(
  place: CallPlace,
  botIds: readonly string[],
  callId?: string | null,
) {
  const about = aboutCall(callId);
  // Not every server reads the body of such a request.
  const path = `/invites${queryOf({ digital_user_ids: botIds.join(","), ...about })}`;
  // The same facts go out twice: ids "a" and "b" are joined with a comma in the query and stay an
  // array in the body.
  const body = { digital_user_ids: botIds, ...about };
  const answer = await requestCalls(place, path, { method: "DELETE", body });
  const cancelled = answer.cancelled_digital_user_ids;
  // A null list means that the answer didn't say which bots were cancelled, which is different
  // from an empty list: none were.
  return {
    status: closedOr("cancelled", answer),
    cancelledBotIds: Array.isArray(cancelled) ? parseList(cancelled, normalizeWireId) : null,
  };
}

export async function listCallShareKeys(place: CallPlace, signal?: AbortSignal): Promise<CallShareKey[]> {
  return parseList((await requestCalls(place, "/invite_keys", { signal })).keys, parseCallShareKey);
}

/** Without a lifetime the service decides how long the key lives. */
export async function createCallShareKey(place: CallPlace, ttlSeconds?: number): Promise<CallShareKey> {
  const body = { ttl_seconds: ttlSeconds };
  const answer = await requestCalls(place, "/invite_keys", { method: "POST", body });
  return recordIn(answer, parseCallShareKey, "/invite_keys");
}

export async function revokeCallShareKey(place: CallPlace, key: string): Promise<void> {
  await requestCalls(place, `/invite_keys/${pathOfKey(key)}`, { method: "DELETE" });
}

interface LinkOptions {
  /** Of the region that holds the key. */
  apiBase?: string;
  signal?: AbortSignal;
}

/** What a link leads to; asked before anybody signs in. */
async function resolveCallLinkKey(key: string, { apiBase, signal }: LinkOptions = {}) {
  const url = `${linkBase(apiBase)}/${pathOfKey(key)}`;
  return recordIn(dataOf(await apiRequest(url, { signal })), parseCallLinkKeyInfo, url);
}

export async function resolveCallLinkKeyWithRedirect(key: string, signal?: AbortSignal) {
  const info = await resolveCallLinkKey(key, { signal });
  const { apiBase, resolved } = info;
  // Asks a second time only if the first answer is unresolved and names a region. The second
  // answer is final even if it names yet another one, so there can be no loop.
  return resolved || !apiBase ? info : resolveCallLinkKey(key, { apiBase, signal });
}

/** Lets somebody who is signed in into the conversation of the call. */
export async function acceptCallLinkKey(teamId: string, key: string, signal?: AbortSignal) {
  // Called only for its check: an empty key is refused before any request. The key itself goes
  // into the body, where it needs no encoding.
  pathOfKey(key);
  const path = "/calls/invite_keys/accept";
  const answer = await requestTeamPath(teamId, path, { method: "POST", body: { key }, signal });
  return recordIn(dataOf(answer), parseCallMembership, path);
}

/** Lets somebody without an account into the call, and into nothing else. */
export async function joinCallAsGuest(key: string, name: string, { apiBase, signal }: LinkOptions = {}) {
  const path = `${pathOfKey(key)}/guest`;
  // Takes the base as an argument so that the same request can be repeated at another region.
  const join = (base?: string) =>
    apiRequest(`${linkBase(base)}/${path}`, { method: "POST", body: JSON.stringify({ name }), signal });
  const answer = await join(apiBase).catch((error: unknown) => {
    const other = regionOf(error);
    // Errors that name no region are passed on, as is a region that has just been asked. The
    // repeat happens inside the handler, so its own failure reaches the caller and isn't
    // redirected again.
    if (!other || other === apiBase) throw error;
    return join(other);
  });
  return recordIn(dataOf(answer), parseCallGuest, path);
}

/**
 * The region to ask instead, or null if the error isn't a 409 with exactly this code.
 */
function regionOf(error: unknown): string | null {
  if (!(error instanceof ApiError) || error.status !== 409 || error.errorCode !== "WRONG_JURISDICTION")
    return null;
  const body = asRecord(error.body);
  // The address may stand in the body's `data` or directly in the body; `data` wins if it is a
  // record.
  return asFilledText((asRecord(body?.data) ?? body)?.api_base);
}

const requestCalls = async ({ teamId, threadId, ...place }: CallPlace, path: string, call?: TeamCall) =>
  dataOf(await requestTeam(teamId, threadCallsPath(teamId, threadId, place) + path, call));

/**
 * An answer without a `data` record becomes an empty one, so callers can read fields without
 * checks and leave judging to the parsers.
 */
const dataOf = (answer: unknown): WireRecord => asRecord(asRecord(answer)?.data) ?? {};

/**
 * Leaves the field out altogether without an id, because its absence is what means the running
 * call.
 */
const aboutCall = (callId?: string | null): { call_id?: string } => (callId ? { call_id: callId } : {});

function queryOf(fields: Record<string, string>): string {
  const query = new URLSearchParams(fields).toString();
  return query && `?${query}`;
}

/**
 * The literal type of `done` is kept, so callers get a union such as "declined" |
 * "already_closed".
 */
const closedOr = <Done extends string>(done: Done, { status }: WireRecord) =>
  status === "already_closed" ? status : done;

const linkBase = (apiBase?: string) =>
  `${apiBase ? `${apiBase.replace(/\/+$/, "")}/api/v1` : getTeamApiBase("")}/calls/invite_keys`;

/**
 * Keys come from links and may hold characters such as "/": "k/1" becomes "k%2F1" and stays one
 * path segment. An empty key would address the whole collection, hence the error.
 */
function pathOfKey(key: string): string {
  if (!key) throw new Error("Пустой ключ ссылки на звонок");
  return encodeURIComponent(key);
}
