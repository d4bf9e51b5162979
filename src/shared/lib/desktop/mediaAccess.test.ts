// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import type { DesktopApi } from "./contract";
import { getMediaAccessStatus, openMediaAccessSettings, requestMediaAccess } from "./mediaAccess";

afterEach(() => {
  delete window.qloDesktop;
});

const askAll = () =>
  Promise.all([
    getMediaAccessStatus("camera"),
    requestMediaAccess("camera"),
    openMediaAccessSettings("screen"),
  ]);

test.each([
  ["a good answer", async (answer: unknown) => answer, ["granted", true, true], ["granted", true, true]],
  ["an odd answer", async (answer: unknown) => answer, ["prompt", "true", 1], ["unknown", false, false]],
  ["a failure", () => Promise.reject(new Error("нет окна")), ["", "", ""], ["unknown", false, false]],
])("%s of the host", async (_what, reply, [status, request, settings], read) => {
  const mediaAccess = {
    getStatus: () => reply(status),
    request: () => reply(request),
    openSettings: () => reply(settings),
  } as DesktopApi["mediaAccess"];
  window.qloDesktop = { isDesktop: true, mediaAccess };
  expect(await askAll()).toEqual(read);
});

test("a browser has no such switches", async () => {
  expect(await askAll()).toEqual([null, false, false]);
});
