import { expect, test, vi } from "vitest";
import { createMediaAccessHandler } from "./mediaAccess.ts";

vi.mock("electron", () => ({ desktopCapturer: {} }));
const { isPermissionAllowed } = await import("./permissions.ts");

const appOrigin = "http://127.0.0.1:41730";
const page = { permission: "media", requestingOrigin: "", contentsUrl: `${appOrigin}/call.html`, appOrigin };

test.each([
  ["the call's page", {}, true],
  ["a window that has not loaded yet", { contentsUrl: "" }, true],
  ["a page that copies", { permission: "clipboard-sanitized-write" }, true],
  ["a page that asks where the user is", { permission: "geolocation" }, false],
  ["a frame of another site", { requestingOrigin: "https://elsewhere.example" }, false],
  ["another site that looks like it", { contentsUrl: `${appOrigin}.elsewhere.example/` }, false],
  ["the same port under another name", { contentsUrl: "http://localhost:41730/" }, false],
  ["an empty page", { contentsUrl: "about:blank" }, false],
])("%s", (_who, question, allowed) => {
  expect(isPermissionAllowed({ ...page, ...question })).toBe(allowed);
});

test.each<[NodeJS.Platform, string, string, unknown]>([
  ["darwin", "status", "camera", "denied"],
  ["darwin", "request", "camera", true],
  ["darwin", "request", "screen", false],
  ["darwin", "open-settings", "screen", true],
  ["win32", "request", "camera", false],
  ["win32", "open-settings", "notifications", true],
  ["win32", "open-settings", "screen", false],
  ["linux", "open-settings", "camera", false],
  ["win32", "status", "notifications", "unknown"],
  ["win32", "request", "notifications", false],
  ["win32", "status", "speaker", "unknown"],
  ["win32", "revoke", "camera", false],
])("on %s, %s of %s: %s", async (platform, op, kind, answer) => {
  const access = { getMediaAccessStatus: () => "denied" as const, askForMediaAccess: async () => true };
  const handle = createMediaAccessHandler({ platform, access, openExternal: async () => {} });
  expect(await handle({ op, kind })).toBe(answer);
});

test("a system that fails, or has no such switches, is no fault", async () => {
  const fail = () => {
    throw new Error("нет доступа");
  };
  const failing = createMediaAccessHandler({
    platform: "darwin",
    access: { getMediaAccessStatus: fail, askForMediaAccess: fail },
    openExternal: fail,
  });
  const none = createMediaAccessHandler({ platform: "linux", access: {}, openExternal: fail });
  for (const handle of [failing, none]) {
    expect(await handle({ op: "status", kind: "camera" })).toBe("unknown");
    expect(await handle({ op: "request", kind: "camera" })).toBe(false);
    expect(await handle({ op: "open-settings", kind: "camera" })).toBe(false);
    expect(await handle(undefined)).toBe(false);
  }
});
