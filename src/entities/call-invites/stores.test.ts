// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { startCall } from "@/entities/calls/changes";
import { resetStepsOf } from "@/shared/lib/session/resetSteps";
import { parseCallInvite } from "./payloads";
import { applyCallInviteEvent } from "./realtime";
import {
  cancelRing,
  clearAnswering,
  finishRing,
  latestRing,
  markAnswering,
  presentRing,
  useIncomingCallRingStore,
} from "./ringStore";
import { hasRingingInvite, useCallInviteStatusStore } from "./statusStore";

const NOW = Date.parse("2026-05-01T12:00:00Z");
const SECOND = 1000;

beforeEach(() => {
  // The clock is set to a fixed time, so ends can be compared to the millisecond.
  vi.useFakeTimers({ now: NOW });
  // The stores live as long as the module, so without their reset steps closed calls and timers
  // would pass from one test to the next.
  for (const reset of resetStepsOf("state")) reset();
  return () => vi.useRealTimers();
});

const ring = (invite_id: string | null = null, call_id: unknown = 7) => {
  // Counted from the faked clock, so a ring made later in a test also ends later. The wire uses
  // seconds, hence the division.
  const expires_at = Date.now() / SECOND + 45;
  const invite = parseCallInvite({ call_id, invite_id, thread_id: 5, expires_at }, "1");
  if (!invite) throw new Error("no invitation");
  return invite;
};
const shown = () => latestRing(useIncomingCallRingStore.getState());

test("what the services send of a call becomes one record", () => {
  const caller = { name: "Кира", avatar_url: "/k.png", kind: "digital_user" };
  const record = {
    callId: "7",
    teamId: "1",
    threadId: "5",
    inviteId: null,
    title: "План",
    expiresAtMs: NOW + 45 * SECOND,
    initiatorName: "Кира",
    initiatorAvatarUrl: "/k.png",
    initiatorIsBot: true,
  };
  // The text "null" is expected to be read as no invitation id.
  const place = { call_id: 7, thread_id: "5", invite_id: "null" };
  expect(parseCallInvite({ ...place, title: "План", initiator: caller }, "1")).toEqual({
    ...record,
    contour: "chat",
    streamId: null,
  });
  const flat = { initiator_name: "Кира", initiator_avatar_url: "/k.png", initiator_kind: "digital_user" };
  // There is a creation time but no end, so the expected 45 seconds come from the default. The
  // first payload has neither and counts them from the faked present.
  const sent = { ...place, ...flat, thread_title: "План", stream_id: 3, created_at: String(NOW / SECOND) };
  expect(parseCallInvite(sent, "1")).toEqual({ ...record, contour: "stream", streamId: "3" });
  expect(parseCallInvite({ ...place, call_id: " " }, "1")).toBeNull();
});

test("a call rings once, until its time is over, and not again when its events come late", () => {
  // Neither ring has an invitation id, so the second can only be matched by its call.
  expect([presentRing(ring()), presentRing(ring())]).toEqual(["shown", "duplicate"]);
  vi.advanceTimersByTime(45 * SECOND);
  expect(shown()).toBeNull();
  // The new ring has 45 seconds ahead of it, but its call was remembered as closed when the first
  // one ran out.
  expect(presentRing(ring())).toBe("closed");
  // One second more than the 300 for which a closed call is remembered.
  vi.advanceTimersByTime(301 * SECOND);
  expect(presentRing(ring())).toBe("shown");
  // Nothing is left when the end equals the present, which already counts as over.
  expect(presentRing({ ...ring("a", 8), expiresAtMs: Date.now() })).toBe("expired");
  presentRing(ring(null, 3));
  // Numbers would stand in their own order in a plain object.
  expect(shown()?.callId).toBe("3");
});

test("a second invitation takes the place of the first, whose end doesn't silence it", () => {
  presentRing(ring("a"));
  expect(presentRing(ring("b"))).toBe("shown");
  // "b" has replaced "a" in the same call, so the two ids differ and the ring stays. The closing
  // is remembered nevertheless, which is why "a" is refused afterwards.
  cancelRing("7", "a");
  expect([shown()?.inviteId, presentRing(ring("a"))]).toEqual(["b", "closed"]);
  cancelRing("7", "b");
  expect(shown()).toBeNull();
});

test("a call that is being answered goes on when its time is over or the service closes it", () => {
  presentRing(ring("a"));
  markAnswering("7");
  // Passes the end at 45 seconds, so the timer has fired and left the ring alone because of the
  // mark.
  vi.advanceTimersByTime(60 * SECOND);
  cancelRing("7", "a");
  expect(shown()).not.toBeNull();
  // Taking the mark away doesn't end the ring, and no timer is left to do it, so it has to be
  // finished as well.
  clearAnswering("7");
  finishRing("7");
  expect(shown()).toBeNull();
});

const statusOf = (userId: string) => useCallInviteStatusStore.getState().statuses[userId];
/**
 * Without a status in the payload the event's own fallback "ringing" is what the store gets.
 */
const created = (more: object = {}) => applyCallInviteEvent("call_invite_created", { user_id: 2, ...more });
const closed = (status: string) => applyCallInviteEvent("call_invite_closed", { user_id: 2, status });

test.each([
  ["declined", "declined"],
  ["answered", undefined],
])("after %s the caller sees %s, and then nothing", (status, seen) => {
  created();
  expect([statusOf("2"), hasRingingInvite()]).toEqual(["ringing", true]);
  closed(status);
  // A refusal is still seen right after the event but no longer counts as ringing, whereas an
  // answer is gone at once.
  expect([statusOf("2"), hasRingingInvite()]).toEqual([seen, false]);
  // Exactly the time for which an outcome lingers.
  vi.advanceTimersByTime(2 * SECOND);
  expect(statusOf("2")).toBeUndefined();
});

// The last column is the wait in seconds: the default without an end, the given end, and the upper
// limit of 600 in place of 1200.
test.each([
  ["no end", undefined, 45],
  ["an end in 60 s", 60, 60],
  ["an end in 20 minutes", 1200, 600],
])("an invitation with %s that nobody answers ends by itself", (_, life, seconds) => {
  // A missing life stays undefined, so that no end is sent.
  created({ expires_at: life && NOW / SECOND + life });
  // Stops one millisecond short, to show that the status changes at the deadline and not before.
  vi.advanceTimersByTime(seconds * SECOND - 1);
  expect(statusOf("2")).toBe("ringing");
  vi.advanceTimersByTime(1);
  expect(statusOf("2")).toBe("timeout");
});

test("a deadline that passed in a hidden page counts as soon as the page is seen", () => {
  created();
  // Moves the clock without running any timer, as in a page whose timers are held back. With 50
  // seconds gone and a deadline at 45, only the visibility event can end the invitation.
  vi.setSystemTime(NOW + 50 * SECOND);
  document.dispatchEvent(new Event("visibilitychange"));
  expect(statusOf("2")).toBe("timeout");
});

test("who came into the call without its invitation being closed is no longer called", () => {
  created();
  // The participant's id "user:2" leads to user 2, who is therefore found in the call when the
  // deadline passes. The status is then removed instead of becoming "timeout".
  startCall({ threadId: "5", participants: [{ id: "user:2", name: "Кира" }], domain: "team" });
  vi.advanceTimersByTime(45 * SECOND);
  expect(statusOf("2")).toBeUndefined();
});

test("news of an earlier invitation doesn't touch the one that rings", () => {
  const metaOf = () => useCallInviteStatusStore.getState().meta["2"];
  const push = (invite_id: string) =>
    applyCallInviteEvent("call_invite_push", { user_id: 2, invite_id, push: "NOT_ORDERED" });
  created({ invite_id: "a", initiator: { id: 1 } });
  push("a");
  // The ids were sent as part of the creation and the push only adds to them, which it may do
  // because both name "a".
  expect(metaOf()).toEqual({ inviteId: "a", initiatorId: "1", pushNotOrdered: true });
  created({ invite_id: "b" });
  // Now "b" is known, so this push is ignored. Nor do the initiator and the push note of "a"
  // survive, since a new id replaces the whole entry.
  push("a");
  expect(metaOf()).toEqual({ inviteId: "b" });
});
