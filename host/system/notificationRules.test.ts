import { expect, test, vi } from "vitest";
import { createNotificationAuthProbe } from "./notificationAuth.ts";
import { normalizeGroupId, normalizeNotification } from "./notificationRules.ts";

const shown = { title: "Анна", body: "", url: null, silent: true };

test.each([
  ["nothing but a title", { title: " Анна\n" }, shown],
  [
    "everything",
    {
      title: "Анна",
      body: "Привет",
      url: " /chats/7#msg-1 ",
      id: "m-1",
      groupId: "t_7",
      silent: false,
      icon: "x",
    },
    { ...shown, body: "Привет", url: "/chats/7#msg-1", id: "m-1", groupId: "t_7", silent: false },
  ],
  ["ids that are none", { title: "Анна", id: 5, groupId: "a b" }, shown],
  ["a sound that is asked for in words", { title: "Анна", silent: "false" }, shown],
  ["a long title", { title: "a".repeat(121) }, { ...shown, title: `${"a".repeat(119)}…` }],
  ["a title that just fits", { title: "a".repeat(120) }, { ...shown, title: "a".repeat(120) }],
  ["no title", { title: "  ", body: "Привет" }, null],
  ["no notification", "Анна", null],
])("a page that sends %s", (_what, payload, notification) => {
  expect(normalizeNotification(payload)).toEqual(notification);
});

test.each([
  "https://elsewhere.example/",
  "//elsewhere.example",
  "/\\elsewhere.example",
  "/\t/elsewhere.example",
  "chats",
  7,
])("a click never leads to %j", (url) => {
  expect(normalizeNotification({ title: "Анна", url })?.url).toBeNull();
});

test.each(["", "a/b", "a".repeat(129), 7])("%j names no thread whose notifications could go", (groupId) => {
  expect(normalizeGroupId(groupId)).toBeNull();
});

test("macOS is asked whether notifications show, and nobody waits for ever", async () => {
  const probeOf = (getAuthorizationStatus: () => Promise<number>) =>
    createNotificationAuthProbe({
      platform: "darwin",
      timeoutMs: 5,
      load: () => ({ getAuthorizationStatus }),
    })();
  expect(await probeOf(async () => 1)).toBe("denied");
  expect(await probeOf(async () => 3)).toBe("authorized");
  expect(await probeOf(async () => -1)).toBe("unavailable");
  expect(await probeOf(() => new Promise(() => {}))).toBe("unavailable");

  const load = vi.fn(() => {
    throw new Error("no module");
  });
  const probe = createNotificationAuthProbe({ platform: "darwin", load });
  expect([await probe(), await probe()]).toEqual(["unavailable", "unavailable"]);
  expect(load).toHaveBeenCalledOnce();
});
