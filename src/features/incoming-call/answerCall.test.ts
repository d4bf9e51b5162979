// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { presentRing, useIncomingCallRingStore } from "@/entities/call-invites/ringStore";
import type { CallInvite } from "@/shared/lib/callWindow/callInvite";
import { onCallWindowMessage, postCallWindowMessage } from "@/shared/lib/callWindow/channel";
import { forgetCallWindow, getLiveCallWindow } from "@/shared/lib/callWindow/mainWindow";
import { serveTests } from "@/shared/lib/testService";
import { appToast } from "@/shared/lib/toast";
import { answerIncomingCall } from "./answerCall";
import { ringsOfSnapshot } from "./ringsOfSnapshot";

const { control, place, signIn } = serveTests();

interface Opened {
  closed: boolean;
  location: { href: string };
}
let opened: Opened | null;

beforeEach(async () => {
  opened = null;
  forgetCallWindow();
  vi.spyOn(window, "open").mockImplementation((url) => {
    const fake = opened ?? {
      closed: false,
      location: { href: "" },
      focus() {},
      close: () => Object.assign(fake, { closed: true }),
    };
    fake.location.href = String(url);
    opened = fake;
    return fake as unknown as Window;
  });
  vi.stubGlobal("RTCPeerConnection", class {});
  await signIn();
});

/** Kira calls; with another call's id she has hung up meanwhile. */
async function ring(callId?: string): Promise<CallInvite> {
  await control("POST", "/calls/kira-chat", { do: "start", user: "kira" });
  const threadId = place("kira-chat").id;
  const accepted = (await control("GET", "/as/owner/client-api/calls/kira-chat/invites")) as {
    call_id: string;
  };
  const invite: CallInvite = {
    callId: callId ?? accepted.call_id,
    inviteId: null,
    teamId: "default",
    threadId,
    streamId: null,
    contour: "chat",
    title: "Кира",
    initiatorName: "Кира",
    initiatorAvatarUrl: null,
    initiatorIsBot: false,
    expiresAtMs: Date.now() + 45_000,
  };
  presentRing(invite);
  return invite;
}

test("an answered call opens in the window that the click has opened", async () => {
  const invite = await ring();
  const answering = answerIncomingCall(invite);
  expect(opened?.location.href).toBe("about:blank");
  await answering;
  expect(opened?.location.href).toContain(`thread=${invite.threadId}&kind=chat&join=1`);
  expect(useIncomingCallRingStore.getState().ringing.size).toBe(0);
});

test("where the browser has calls switched off, it rings on, for his other devices too", async () => {
  vi.stubGlobal("RTCPeerConnection", undefined);
  const toast = vi.spyOn(appToast, "error").mockImplementation(() => {});
  const invite = await ring();
  await answerIncomingCall(invite);
  expect(toast.mock.lastCall?.[0]).toBe("Не удалось ответить");
  expect(opened).toBeNull();
  expect([...useIncomingCallRingStore.getState().ringing.keys()]).toEqual([invite.callId]);
});

test("a call that is over opens nothing, and leaves the running one alone", async () => {
  const toast = vi.spyOn(appToast, "error");
  await answerIncomingCall(await ring("over"));
  expect(opened).toMatchObject({ closed: true });
  expect(toast).toHaveBeenLastCalledWith("Звонок завершён");

  const orders = vi.fn();
  const stop = onCallWindowMessage(["switch-thread"], orders);
  postCallWindowMessage({ type: "alive", threadId: "other", kind: "chat", video: false });
  await vi.waitFor(() => expect(getLiveCallWindow()).toMatchObject({ threadId: "other" }));
  opened = null;
  await answerIncomingCall(await ring("over too"));
  expect(toast).toHaveBeenCalledTimes(2);
  expect(opened).toBeNull();
  expect(orders).not.toHaveBeenCalled();
  expect(getLiveCallWindow()).toMatchObject({ threadId: "other" });
  stop();
});

test("who opens the client while it rings sees who calls", async () => {
  await control("POST", "/calls/kira-chat", { do: "start", user: "kira" });
  await control("POST", "/calls/kira-chat", { do: "invite", user: "owner" });
  await control("POST", "/calls/team", { do: "start", user: "ilya" });
  const kira = { id: place("kira").id, name: "Кира" };
  const call = { call_id: "1", active_call: { users: [kira] } };
  const payload = { scope: "user", threads: { [place("kira-chat").id]: call, [place("team").id]: call } };
  const rings = await ringsOfSnapshot("default", payload, place("owner").id);
  expect(rings).toMatchObject([{ threadId: place("kira-chat").id, callId: "1", initiatorName: "Кира" }]);
  expect(presentRing(rings[0] as CallInvite)).toBe("shown");
  expect(await ringsOfSnapshot("default", payload, kira.id)).toEqual([]);
});
