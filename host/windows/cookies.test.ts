/*
 * Pins down how cookies are rewritten for embedded frames: the text of a single cookie, the
 * headers of a whole answer, and the choice of addresses this applies to.
 */
import { expect, test } from "vitest";
import { relaxCookie, relaxResponseCookies, shouldRelaxCookies } from "./cookies.ts";

// An existing Secure is kept and not doubled, whatever its case. "Secure=yes" doesn't count as the
// plain attribute, so another one is added.
test.each([
  ["sid=1", "sid=1; Secure; SameSite=None"],
  ["sid=1; Path=/; SameSite=Lax", "sid=1; Path=/; Secure; SameSite=None"],
  ["sid=1; samesite=strict; HttpOnly; secure", "sid=1; HttpOnly; secure; SameSite=None"],
  ["sid=1;SameSite=None", "sid=1; Secure; SameSite=None"],
  ["sid=1; Secure=yes", "sid=1; Secure=yes; Secure; SameSite=None"],
])("the cookie %s also reaches an app's frame", (line, relaxed) => {
  expect(relaxCookie(line)).toBe(relaxed);
});

test("all cookies of an answer are rewritten, and nothing else of it", () => {
  // The capitals show that the header is found in any case and keeps its own spelling.
  const headers = { server: ["nginx"], "SET-COOKIE": ["a=1", "b=2; SameSite=Lax"] };
  expect(relaxResponseCookies(headers)).toEqual({
    server: ["nginx"],
    "SET-COOKIE": ["a=1; Secure; SameSite=None", "b=2; Secure; SameSite=None"],
  });
  // Null stands for an answer without cookies, which is left alone.
  expect(relaxResponseCookies({ server: ["nginx"] })).toBeNull();
  expect(relaxResponseCookies(undefined)).toBeNull();
});

test.each([
  ["https://notes.app.ru.quillo.example/", true],
  ["http://127.0.0.1:41730/client-api/me", false],
  ["http://elsewhere.example/", false],
  ["nonsense", false],
])("cookies of %s: %s", (url, relaxed) => {
  expect(shouldRelaxCookies({ url, appOrigin: "http://127.0.0.1:41730" })).toBe(relaxed);
});
