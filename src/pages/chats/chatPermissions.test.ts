import { expect, test } from "vitest";
import type { HeaderChat } from "@/widgets/chat-header/chatHeaderModel";
import { chatPeerUserId } from "./chatPermissions";

const people = (...ids: string[]) => ids.map((id) => ({ id, name: id }));

test.each<[string, Partial<HeaderChat>, string | null]>([
  ["a personal chat", { type: "PERSONAL_CHAT", users: people("me", "vera") }, "vera"],
  ["a group of two", { type: "GROUP_CHAT", users: people("me", "vera") }, "vera"],
  ["a larger group", { type: "GROUP_CHAT", users: people("me", "vera", "gleb") }, null],
  ["notes", { type: "GROUP_CHAT", users: people("me") }, null],
  ["the service's chat", { type: "SYSTEM_CHAT", users: people("me", "vera") }, null],
])("whom a block can part the viewer from in %s", (_name, fields, peer) => {
  expect(chatPeerUserId({ title: "", agents: [], users: [], ...fields }, "me")).toBe(peer);
});
