import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { useViewerStore } from "@/entities/users/viewerStore";
import { PushPermissionDot } from "./PushPermissionDot";
import { PushPermissionNotice } from "./PushPermissionNotice";
import { readPushSettings } from "./pushSettings";

vi.mock("./pushSettings", () => ({ readPushSettings: vi.fn() }));

const page = document.createElement("div");
let root: Root;
const dot = () => page.querySelector("[data-testid=push-permission-dot]") !== null;

async function open(permission: NotificationPermission | null, isOn = true) {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  vi.mocked(readPushSettings).mockReturnValue(isOn ? ({} as ReturnType<typeof readPushSettings>) : null);
  const browser = { permission, requestPermission: async () => (browser.permission = "granted") };
  vi.stubGlobal("Notification", permission ? browser : undefined);
  useViewerStore.setState({ viewer: { uuid: "anna", name: "Анна" } as never });
  root = createRoot(page);
  await act(async () =>
    root.render(
      <>
        <PushPermissionDot />
        <PushPermissionNotice />
      </>,
    ),
  );
}
afterEach(async () => {
  await act(async () => root.unmount());
  vi.useRealTimers();
});

test.each([
  ["denied", true, "Уведомления заблокированы"],
  [null, true, "Push-уведомления недоступны"],
  ["granted", true, ""],
  ["default", false, ""],
] as const)("with the permission %s (push: %s) the bell says «%s»", async (permission, isOn, text) => {
  await open(permission, isOn);
  expect(page.textContent).toMatch(text ? new RegExp(`^${text}`) : /^$/);
  expect(dot()).toBe(false);
});

test("who allows notifications sees that it worked, and then nothing more of it", async () => {
  await open("default");
  expect(dot()).toBe(true);
  vi.useFakeTimers();
  await act(async () => page.querySelector("button")?.click());
  expect(page.textContent).toBe("Уведомления в этом браузере включены");
  expect(dot()).toBe(false);
  await act(async () => vi.advanceTimersByTime(2600));
  expect(page.textContent).toBe("");
});
