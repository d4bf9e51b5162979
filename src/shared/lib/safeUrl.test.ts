// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { isAppPath, isHttpUrl, isSafeMediaUrl, isSafeRedirectPath, isSecurePageUrl } from "./safeUrl";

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
  expect(["javascript:alert(1)", "data:image/svg+xml,<svg/>", "\\\\host\\a.png"].some(isSafeMediaUrl)).toBe(
    false,
  );
  expect(isHttpUrl("/relative")).toBe(false);
  expect(isAppPath("/a\\b")).toBe(false);
});

test.each([
  ["https://bank.example/pay", true, true],
  ["http://localhost:5000/pay", true, false],
  ["http://127.0.0.1:5000/pay", true, false],
  ["http://bank.example/pay", false, false],
  ["http://localhost.bank.example/pay", false, false],
  ["http://127.0.0.1@bank.example/pay", false, false],
  ["javascript:alert(1)//https://", false, false],
])("%s may take money of a local page: %s, of any other: %s", (url, isForLocal, isForOthers) => {
  expect(isSecurePageUrl(url)).toBe(isForLocal);
  vi.stubGlobal("location", { protocol: "https:" });
  expect(isSecurePageUrl(url)).toBe(isForOthers);
});
