import { expect, test } from "vitest";
import { externalAddress, isOwnSource, resolveInAppDeepLink } from "./ownLinks.ts";

const ORIGIN = "http://127.0.0.1:41730";

/** As a window that is asked to go there does it. */
function follow(url: string, env: "production" | "develop" = "production") {
  if (isOwnSource(url, ORIGIN)) return "stays";
  const ownPage = resolveInAppDeepLink(url, { env, origin: ORIGIN });
  if (ownPage) return `main window: ${ownPage.slice(ORIGIN.length)}`;
  return externalAddress(url) ? "browser" : "refused";
}

test.each([
  [`${ORIGIN}/chats/7`, "stays"],
  [ORIGIN, "stays"],
  ["https://quillo.example/streams/7/threads/9?msg=3#top", "main window: /streams/7/threads/9?msg=3#top"],
  ["https://www.quillo.example:8443/chats", "main window: /chats"],
  ["https://uz.quillo.example", "main window: /"],
  // Almost ours
  [`${ORIGIN}.elsewhere.example/`, "refused"],
  [`${ORIGIN}.elsewhere.example/`, "refused"],
  ["http://localhost:41730/", "browser"],
  ["http://quillo.example/chats", "browser"],
  ["https://test.quillo.example/chats", "browser"],
  ["https://notes.app.ru.quillo.example/", "browser"],
  ["https://quillo.example.elsewhere.example/", "browser"],
  ["mailto:vera@quillo.example", "browser"],
  // What would run a program, read a file or show a page of nobody
  ["file:///etc/passwd", "refused"],
  ["smb://server/share", "refused"],
  ["ms-settings:privacy", "refused"],
  ["javascript:alert(1)", "refused"],
  ["data:text/html,<script>alert(1)</script>", "refused"],
  [`blob:${ORIGIN}/5c2e`, "refused"],
  ["about:blank", "refused"],
  ["/chats", "refused"],
  ["", "refused"],
])("%s: %s", (url, way) => {
  expect(follow(url)).toBe(way);
});

test("a test build knows the test stand's pages only", () => {
  expect(follow("https://test.quillo.example/chats", "develop")).toBe("main window: /chats");
  expect(follow("https://quillo.example/chats", "develop")).toBe("browser");
});
