// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { listPushTokens } from "@/entities/notifications/api";
import { writePushTokenMeta } from "@/features/web-push/pushTokenMeta";
import { silencePushWorker } from "@/features/web-push/pushWorker";
import { runSignOutSteps } from "@/shared/lib/session/hooks";
import { serveTests } from "@/shared/lib/testService";
import { registerAll } from "./registrations";

vi.mock("@/features/web-push/pushSettings", () => ({ readPushSettings: () => ({}) }));
vi.mock("@/features/web-push/pushClient", () => ({ requestPushToken: async () => "this browser" }));
vi.mock("@/features/web-push/pushWorker", () => ({
  registerPushServiceWorker: async () => ({}),
  closePushNotifications: async () => {},
  silencePushWorker: vi.fn(async () => {}),
}));

const { signIn } = serveTests();

beforeEach(() => vi.stubGlobal("Notification", { permission: "granted" }));

test("who signs in after a session that ran out while the client was closed gets pushes of their own", async () => {
  writePushTokenMeta({
    token: "this browser",
    ownerUserId: "anna",
    lastSyncedAt: Date.now(),
    lastSyncStatus: "success",
  });
  const { fetch } = globalThis;
  vi.stubGlobal("fetch", async () => new Response("{}", { status: 401 }));
  registerAll();
  await runSignOutSteps();
  expect(silencePushWorker).toHaveBeenCalledOnce();

  vi.stubGlobal("fetch", fetch);
  await signIn();
  const { syncPushToken } = await import("@/features/web-push/pushToken");
  await syncPushToken("boris");
  expect(await listPushTokens()).toEqual(["this browser"]);
});
