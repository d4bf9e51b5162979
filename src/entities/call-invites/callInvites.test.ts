// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import { readLocalJson } from "@/shared/lib/storage/localStore";
import { serveTests } from "@/shared/lib/testService";
import {
  acceptCall,
  acceptCallLinkKey,
  cancelAllCallInvites,
  cancelCallInvite,
  createCallShareKey,
  joinCallAsGuest,
  listCallInvites,
  listCallShareKeys,
  resolveCallLinkKeyWithRedirect,
  revokeCallShareKey,
  sendCallInvites,
} from "./api";
import { declineIncomingCall, resendDeclines } from "./declines";
import { latestRing, presentRing, useIncomingCallRingStore } from "./ringStore";

const { control, place, signIn } = serveTests();

/**
 * Starts the call on the test service's side as "owner", whoever is signed in here.
 */
const startCall = (thread: string) => control("POST", `/calls/${thread}`, { do: "start", user: "owner" });
/**
 * A function, not a constant: `place` is then asked inside a test, after `signIn`, and not while
 * the module loads.
 */
const chat = () => ({ teamId: "default", threadId: place("kira-chat").id, resource: "chat" as const });

test("people are called into a call, answer, and are called no more", async () => {
  await signIn();
  await startCall("kira-chat");
  // Kira belongs to the chat and can be rung; Denis doesn't, which gives the second outcome below.
  const [kira, denis] = [place("kira").id, place("denis").id];
  const invite = () => sendCallInvites(chat(), { userIds: [kira, denis] });
  const { callId, outcomes, expiresAtMs } = await invite();
  // One invitation with two people yields an outcome for each, in the order asked: a person who
  // can't be called doesn't fail the whole request.
  expect(outcomes).toMatchObject([
    { userId: kira, status: "ringing", isBot: false },
    { userId: denis, status: "not_in_thread" },
  ]);
  expect(expiresAtMs).toBeGreaterThan(Date.now());
  const [pending] = await listCallInvites(chat());
  expect(pending).toMatchObject({ userId: kira, initiatorId: place("owner").id });
  expect(await cancelCallInvite(chat(), pending?.inviteId ?? "", callId)).toBe("cancelled");
  // Invites again because the single cancel has just emptied the list; otherwise cancelling all
  // would have nothing to prove.
  await invite();
  await cancelAllCallInvites(chat());
  expect(await listCallInvites(chat())).toEqual([]);

  await invite();
  // From here the requests are Kira's. `callId` from the first invitation still fits, since it
  // names the call and the invitations came and went within it.
  await signIn("kira");
  expect(await acceptCall(chat(), callId)).toMatchObject({ callId, contour: "chat" });
  // Accepting uses up the invitation, so nothing is left pending.
  expect(await listCallInvites(chat())).toEqual([]);
});

test("a link leads guests and members into the call until it is taken back", async () => {
  await signIn();
  // No call is started here, yet `callActive` is expected below: the test relies on the service's
  // data having one running in this thread.
  const calling = { teamId: "default", threadId: place("calling").id, streamId: place("dev").id };
  const { key, url } = await createCallShareKey(calling);
  expect(url).toContain(key);
  expect(await resolveCallLinkKeyWithRedirect(key)).toMatchObject({
    resolved: true,
    callActive: true,
    contour: "stream",
    threadId: calling.threadId,
  });
  // The same key serves two ways in: a guest gets a token of his own, a signed-in user a
  // membership in the stream's conversation.
  expect(await joinCallAsGuest(key, "Пётр")).toMatchObject({ guestToken: expect.any(String) });
  expect(await acceptCallLinkKey("default", key)).toMatchObject({
    role: "member",
    streamId: calling.streamId,
  });
  await revokeCallShareKey(calling, key);
  expect(await listCallShareKeys(calling)).toEqual([]);
  // A revoked key is answered with `resolved: false` rather than with an error, so the screen can
  // say that the link no longer works.
  expect(await resolveCallLinkKeyWithRedirect(key)).toMatchObject({ resolved: false });
});

test("a guest whose link belongs to another region is let in there, and asks nowhere twice", async () => {
  const asked: string[] = [];
  // Each request gets this same refusal, also the one sent to the named region. Its trailing slash
  // checks that the joined address has no double one.
  const refusal = { error_code: "WRONG_JURISDICTION", data: { api_base: "https://other.example/" } };
  vi.stubGlobal("fetch", async (input: RequestInfo | URL) => {
    // The client's own address may be relative, and `Request` needs an absolute one, hence the
    // local base.
    asked.push(new Request(new URL(String(input), "http://127.0.0.1")).url);
    return Response.json(refusal, { status: 409 });
  });
  await expect(joinCallAsGuest("k/1", "Пётр")).rejects.toMatchObject({ status: 409 });
  // Exactly two requests: first the usual base, then the region named in the refusal. The second
  // 409 reaches the caller instead of starting a third. The key "k/1" stays encoded in both.
  expect(asked).toEqual([
    expect.stringMatching(/\/client-api\/calls\/invite_keys\/k%2F1\/guest$/),
    "https://other.example/api/v1/calls/invite_keys/k%2F1/guest",
  ]);
});

test("a call that was declined without a network is declined after the next start", async () => {
  await signIn();
  await startCall("kira-chat");
  // The ring below is built by hand from this answer, so its call id and expiry match a real
  // invitation.
  const { callId, expiresAtMs } = await sendCallInvites(chat(), { userIds: [place("kira").id] });
  await signIn("kira");
  const ring: CallInvite = {
    callId: callId ?? "",
    inviteId: null,
    teamId: "default",
    threadId: chat().threadId,
    streamId: null,
    contour: "chat",
    title: "",
    initiatorName: "Анна",
    initiatorAvatarUrl: null,
    initiatorIsBot: false,
    expiresAtMs,
  };
  expect(presentRing(ring)).toBe("shown");

  // Just one request fails, with a 500, which stands for a passing fault: the first decline is
  // lost and the one sent again goes through.
  await control("POST", "/rules", { method: "POST", path: "/client-api/**", status: 500, times: 1 });
  await declineIncomingCall(ring);
  // The ring is gone for the user though the service still holds the invitation and the decline
  // waits in storage.
  expect(latestRing(useIncomingCallRingStore.getState())).toBeNull();
  expect(await listCallInvites(chat())).toHaveLength(1);
  expect(readLocalJson("qlo.pendingCallDeclines")).toHaveLength(1);
  // Stands for the next start. Once the service has taken the decline, both the invitation and the
  // stored entry are gone.
  await resendDeclines();
  expect(await listCallInvites(chat())).toEqual([]);
  expect(readLocalJson("qlo.pendingCallDeclines")).toEqual([]);

  // The call is over for the service: declining it again at each start would change nothing.
  await declineIncomingCall({ ...ring, callId: "over" });
  expect(readLocalJson("qlo.pendingCallDeclines")).toEqual([]);
});
