// @vitest-environment jsdom
import { createMemoryRouter, type RouterNavigateOptions } from "react-router";
import { afterEach, expect, test, vi } from "vitest";
import { keepOwnWindow } from "./keepOwnWindow";

afterEach(() => {
  window.name = "";
  window.opener = null;
});

const CHAT = "/chats/5";

test.each<[string, "here" | "in the main window", string, RouterNavigateOptions?]>([
  ["another chat", "in the main window", "/chats/9?a#b"],
  ["another place in the chat", "here", `${CHAT}#msg-1`],
  ["the sign-in page", "here", "/login", { replace: true }],
  ["what is left when the chat is gone", "here", "/"],
])("in a chat's own window %s opens %s", async (_name, place, path, options) => {
  const postMessage = vi.fn();
  window.name = "qlo-chat-5";
  window.opener = { closed: false, postMessage };
  const router = keepOwnWindow(createMemoryRouter([{ path: "*" }], { initialEntries: [CHAT] }));
  await router.navigate(path, options);
  const { pathname, search, hash } = router.state.location;
  expect(pathname + search + hash).toBe(place === "here" ? path : CHAT);
  if (place === "here") return;
  const asked = expect.objectContaining({ type: "open", path });
  await vi.waitFor(() => expect(postMessage).toHaveBeenCalledWith(asked, location.origin));
});
