/*
 * Exercises the calling side of invitations against a test service: who rings, what a refusal
 * does, and how share links are made and revoked. Results are read from the shared status store,
 * which is why it is emptied and a fresh call started before each test. Rules sent through the
 * control channel make the service refuse a given number of requests. The link hook runs inside a
 * small mounted component that hands its latest result to the test.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { serveTests } from "@/shared/lib/testService";
import { cancelUserInvite, inviteIntoCall, noteCallInvites } from "./inviting";
import { useCallShareKeys } from "./queries";
import { applyCallInviteEvent } from "./realtime";
import { clearInviteStatuses, useCallInviteStatusStore } from "./statusStore";

const { control, place, signIn } = serveTests();
const chat = () => ({ teamId: "default", threadId: place("kira-chat").id, resource: "chat" as const });
const statuses = () => useCallInviteStatusStore.getState().statuses;

const tooMany = (times: number) =>
  control("POST", "/rules", { method: "POST", path: "/client-api/**", status: 429, times });

beforeEach(async () => {
  clearInviteStatuses();
  await signIn();
  await control("POST", "/calls/kira-chat", { do: "start", user: "owner" });
});

test("whoever is called rings until the call is taken back", async () => {
  const [kira, denis] = [place("kira").id, place("denis").id];
  await inviteIntoCall(chat(), { userIds: [kira, denis] });
  expect(statuses()).toEqual({ [kira]: "ringing", [denis]: "not_in_thread" });
  // The answer to an invitation brings only statuses into the store. Without this step the cancel
  // below would find no invitation id and return with nothing done.
  await noteCallInvites(chat());
  await cancelUserInvite(chat(), kira);
  expect(statuses()[kira]).toBe("cancelled");
  // The service knows nothing of it any more.
  await cancelUserInvite(chat(), kira);
});

test("who has declined before the service answers that he is called is called no more", async () => {
  const kira = place("kira").id;
  const inviting = inviteIntoCall(chat(), { userIds: [kira] });
  // The status became "sending" before the first await, so this event replaces it while the
  // request is still under way. The later "ringing" outcome must then be skipped.
  applyCallInviteEvent("call_invite_closed", { user_id: kira, status: "declined" });
  await inviting;
  expect(statuses()).toEqual({ [kira]: "declined" });
});

test("a busy service is asked once more, and for nobody who has left the call", async () => {
  const kira = place("kira").id;
  await tooMany(1);
  await inviteIntoCall(chat(), { userIds: [kira] });
  expect(statuses()).toEqual({ [kira]: "ringing" });
  // Two refusals use up the first request and its single repeat, so the error reaches the caller
  // and the status is removed.
  await tooMany(2);
  await expect(inviteIntoCall(chat(), { userIds: [kira] })).rejects.toMatchObject({ status: 429 });
  expect(statuses()).toEqual({});
  await tooMany(1);
  const inviting = inviteIntoCall(chat(), { userIds: [place("denis").id] });
  // Emptying the store during the wait is what leaving the call looks like to the retry, which
  // then sends nothing.
  clearInviteStatuses();
  await inviting;
  expect(statuses()).toEqual({});
});

let links: ReturnType<typeof useCallShareKeys>;

function Links() {
  links = useCallShareKeys({ ...chat(), enabled: true });
  return null;
}

test("links into a call are given out, and taken back all at once", async () => {
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={new QueryClient()}>
      <Links />
    </QueryClientProvider>,
  );
  // An array in toMatchObject must have the same length, so [{}, {}] stands for exactly two keys,
  // whatever they hold.
  const becomes = (state: object) => vi.waitFor(() => expect(links).toMatchObject(state));
  await becomes({ isLoading: false, keys: [], shareKey: null, errorKind: null });
  links.enable();
  await becomes({ isMutating: false, keys: [{}] });
  links.enable();
  await becomes({ isMutating: false, keys: [{}, {}] });
  // The first revocation fails and ends the loop, so both keys are still listed until the second
  // attempt.
  await control("POST", "/rules", { method: "DELETE", path: "/client-api/**", status: 500, times: 1 });
  links.disable();
  await becomes({ isMutating: false, errorKind: "failed", keys: [{}, {}] });
  links.disable();
  await becomes({ isMutating: false, errorKind: null, keys: [] });
});
