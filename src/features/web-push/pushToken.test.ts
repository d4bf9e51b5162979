// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { listPushTokens, registerPushToken } from "@/entities/notifications/api";
import { registerSignOutStep, runSignOutSteps } from "@/shared/lib/session/hooks";
import { serveTests } from "@/shared/lib/testService";
import { requestPushToken } from "./pushClient";
import { retryFailedPushSync, syncPushToken, unregisterPushToken } from "./pushToken";
import { readPushTokenMeta, writePushTokenMeta } from "./pushTokenMeta";
import { silencePushWorker } from "./pushWorker";

vi.mock("./pushSettings", () => ({ readPushSettings: () => ({}) }));
vi.mock("./pushClient", () => ({ requestPushToken: vi.fn() }));
vi.mock("./pushWorker", () => ({
  registerPushServiceWorker: async () => ({}),
  closePushNotifications: async () => {},
  silencePushWorker: vi.fn(async () => {}),
}));

const { control, signIn } = serveTests();
registerSignOutStep(unregisterPushToken);
const DAY_MS = 24 * 60 * 60_000;
const countCalls = async () =>
  ((await control("GET", "/log?kind=request&path=/client-api/notifications/push_token")) as unknown[]).length;

beforeEach(async () => {
  localStorage.clear();
  vi.stubGlobal("Notification", { permission: "granted" });
  vi.mocked(requestPushToken).mockResolvedValue("now");
  await signIn();
});

const meta = (token: string, ownerUserId = "anna", age = 0) => ({
  token,
  ownerUserId,
  lastSyncedAt: Date.now() - age,
  lastSyncStatus: "success" as const,
});

test("a browser is registered once, and again when its token changes", async () => {
  await syncPushToken("anna");
  expect(await listPushTokens()).toEqual(["now"]);
  const calls = await countCalls();
  expect(calls).toBeGreaterThan(0);
  await syncPushToken("anna");
  expect(await countCalls()).toBe(calls);

  vi.mocked(requestPushToken).mockResolvedValue("later");
  await syncPushToken("anna");
  expect(await listPushTokens()).toEqual(["later"]);
  expect(readPushTokenMeta()).toMatchObject({
    token: "later",
    ownerUserId: "anna",
    lastSyncStatus: "success",
  });
});

test("after a week the service is asked whether it still knows the browser", async () => {
  writePushTokenMeta(meta("now", "anna", 8 * DAY_MS));
  await syncPushToken("anna");
  expect(await listPushTokens()).toEqual(["now"]);
  expect(readPushTokenMeta()?.lastSyncedAt).toBeGreaterThan(Date.now() - DAY_MS);
});

test("a token that is still another person's stays his; one of nobody is taken over", async () => {
  writePushTokenMeta(meta("now", "boris"));
  await syncPushToken("anna");
  expect(await listPushTokens()).toEqual([]);
  expect(readPushTokenMeta()?.ownerUserId).toBe("boris");

  localStorage.removeItem("push:fcm:meta");
  await syncPushToken("anna");
  expect(await listPushTokens()).toEqual(["now"]);
  expect(readPushTokenMeta()?.ownerUserId).toBe("anna");
});

test("what failed is tried again, at most once a minute", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const { fetch } = globalThis;
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Failed to fetch")));
  await syncPushToken("anna");
  expect(readPushTokenMeta()?.lastSyncStatus).toBe("failed");
  await retryFailedPushSync("anna");
  vi.stubGlobal("fetch", fetch);
  vi.advanceTimersByTime(50_000);
  await retryFailedPushSync("anna");
  expect(await listPushTokens()).toEqual([]);
  vi.advanceTimersByTime(10_000);
  await retryFailedPushSync("anna");
  expect(await listPushTokens()).toEqual(["now"]);
  vi.useRealTimers();
});

test("nothing is sent to a browser after the sign-out, not even when it was just being registered", async () => {
  const { fetch } = globalThis;
  let answer = () => {};
  vi.stubGlobal("fetch", async (path: string, init?: RequestInit) => {
    const result = await fetch(path, init);
    if (init?.method === "POST") await new Promise<void>((resolve) => (answer = resolve));
    return result;
  });
  const syncing = syncPushToken("anna");
  await vi.waitFor(async () => expect(await listPushTokens()).toEqual(["now"]));
  const leaving = runSignOutSteps();
  answer();
  await Promise.all([syncing, leaving]);
  expect(await listPushTokens()).toEqual([]);
  expect(localStorage).toHaveLength(2); // The session's own.
  expect(readPushTokenMeta()).toBeNull();
});

test("without the service the browser itself ends its subscription", async () => {
  await registerPushToken("now");
  writePushTokenMeta(meta("now"));
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Failed to fetch")));
  await runSignOutSteps();
  expect(silencePushWorker).toHaveBeenCalled();
  expect(readPushTokenMeta()).toBeNull();
});

test.each([
  [{ version: 3 }, null],
  [{ lastSyncStatus: "unknown" }, null],
  [{ version: 1 }, "now"],
])("a stored record with %j gives the token %s", (change, token) => {
  localStorage.setItem("push:fcm:meta", JSON.stringify({ version: 2, ...meta("now"), ...change }));
  expect(readPushTokenMeta()?.token ?? null).toBe(token);
  expect(localStorage.getItem("push:fcm:meta") === null).toBe(token === null);
});
