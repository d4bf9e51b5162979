import { expect, test } from "vitest";
import { isAppPath, isHttpUrl, isSafeMediaUrl, isSafeRedirectPath } from "./safeUrl";

test.each([
  ["/me", true],
  ["/chats/1?x=2", true],
  ["//evil.example", false],
  ["/\\evil.example", false],
  ["/%2F%2Fevil.example", false],
  ["/%2Fevil.example", false],
  ["/\t/evil.example", false],
  ["/%E0%A4%A", false],
  ["https://evil.example", false],
  ["me", false],
])("redirect to %j: %s", (path, safe) => {
  expect(isSafeRedirectPath(path)).toBe(safe);
});

test("pictures load from the net and the page, never from a script", () => {
  expect(["blob:http://a/1", "/avatars/1.png", "https://a/b.png"].every(isSafeMediaUrl)).toBe(true);
  expect(["javascript:alert(1)", "data:image/svg+xml,<svg/>"].some(isSafeMediaUrl)).toBe(false);
  expect(isHttpUrl("/relative")).toBe(false);
  expect(isAppPath("/a\\b")).toBe(false);
});
