import { act } from "react";
import { afterEach, expect, test } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import type { DesktopApi, NotificationsState, UpdateState } from "./contract";
import { useDesktopNotificationsState } from "./useDesktopNotificationsState";
import { useDesktopUpdates } from "./useDesktopUpdates";
import { useLoginItem } from "./useLoginItem";

afterEach(() => {
  delete window.qloDesktop;
});

let read: {
  updates: ReturnType<typeof useDesktopUpdates>;
  loginItem: ReturnType<typeof useLoginItem>;
  notifications: ReturnType<typeof useDesktopNotificationsState>;
};

function Settings() {
  const [updates, loginItem] = [useDesktopUpdates(), useLoginItem()];
  read = { updates, loginItem, notifications: useDesktopNotificationsState() };
  return null;
}

test("what the updater tells meanwhile counts more than the answer to the first question", async () => {
  const state: UpdateState = { status: "idle", currentVersion: "1", auto: true };
  let tell = (_state: UpdateState) => {};
  let answer = (_state: UpdateState) => {};
  const updates: Partial<DesktopApi["updates"]> = {
    get: () => new Promise((resolve) => (answer = resolve)),
    onState(handler) {
      tell = handler;
      return () => {};
    },
    check: () => Promise.reject(new Error("нет сети")),
  };
  window.qloDesktop = { isDesktop: true, updates: updates as DesktopApi["updates"] };
  await showOnTestPage(<Settings />);
  await act(async () => tell({ ...state, status: "ready", version: "2" }));
  await act(async () => answer(state));
  expect(read.updates.state).toMatchObject({ status: "ready", version: "2" });
  await act(() => read.updates.check());
  expect(read.updates.state?.status).toBe("ready");
});

test.each([
  ["does what is asked", async (isOn: boolean) => isOn, true],
  ["refuses", async () => false, false],
  ["fails", () => Promise.reject(new Error("нет прав")), false],
])("the switch of the start at login follows a system that %s", async (_what, set, isOn) => {
  window.qloDesktop = { isDesktop: true, loginItem: { get: async () => false, set } };
  await showOnTestPage(<Settings />);
  expect(read.loginItem.isOn).toBe(false);
  await act(() => read.loginItem.set(true));
  expect(read.loginItem).toMatchObject({ isOn, isBusy: false });
});

test("the switch of the start at login follows the tray once somebody is back from there", async () => {
  let isOn = false;
  window.qloDesktop = { isDesktop: true, loginItem: { get: async () => isOn, set: async () => isOn } };
  await showOnTestPage(<Settings />);
  isOn = true;
  await act(async () => window.dispatchEvent(new Event("focus")));
  expect(read.loginItem.isOn).toBe(true);
});

test("only a system that is known to hide notifications counts as such", async () => {
  let tell = (_state: NotificationsState) => {};
  const notificationsState: DesktopApi["notificationsState"] = {
    get: async () => ({ ok: false, reason: "Запрещены" }),
    subscribe(handler) {
      tell = handler;
      return () => {};
    },
  };
  window.qloDesktop = { isDesktop: true, notificationsState };
  await showOnTestPage(<Settings />);
  expect(read.notifications.hasFailed).toBe(true);
  await act(async () => tell({ ok: null, reason: null }));
  expect(read.notifications.hasFailed).toBe(false);
});
