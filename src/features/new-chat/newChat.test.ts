// @vitest-environment jsdom

import { QueryClient } from "@tanstack/react-query";
import { expect, onTestFinished, test, vi } from "vitest";
import { parsePhoneBookEntry } from "@/entities/contacts/phoneBook";
import { useThreadDraftsStore } from "@/entities/drafts/store";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { registerShellNavigator } from "@/shared/lib/routes/appNavigationStore";
import { provideTestToken } from "@/shared/lib/session/provideTestToken";
import { parseList } from "@/shared/lib/wire/fields";
import type { PersonId } from "@/shared/lib/wire/ids";
import { openPersonalChat } from "./openPersonalChat";
import { phoneBookName, searchPhoneBook } from "./phoneBookSearch";

const BOOK = parseList(
  [
    { phone: "+7 900 000-00-12", name: " " },
    { phone: "+79000000013", name: "Ёлка", matched: true, user: { id: "U1", name: "Ольга" } },
    { phone: "+79000000014", name: "егор", matched: true, user: { id: "" } },
    { phone: "+79000000015", matched: true, user: { id: "u2", name: "Глеб" } },
    { phone: " ", name: "Никто" },
  ],
  parsePhoneBookEntry,
);

test.each([
  ["", "Глеб Ёлка | егор +7 900 000-00-12"],
  ["ольга", "Ёлка | "],
  ["ЕГОР", " | егор"],
  ["(000) 12", " | +7 900 000-00-12"],
  ["8 900 000-00-12", " | +7 900 000-00-12"],
  ["+", " | "],
])("in the phone book %j finds who has an account, and who hasn't: %s", (query, expected) => {
  const { withAccount, withoutAccount } = searchPhoneBook(BOOK, query, () => false);
  const names = [withAccount, withoutAccount].map((list) => list.map(phoneBookName).join(" "));
  expect(names.join(" | ")).toBe(expected);
});

function signIn() {
  provideTestToken();
  useViewerStore.setState({ viewer: { uuid: "me" as PersonId, name: "Анна", authMethods: [] } });
  useTeamsStore.setState({ activeWorkspaceId: "t" });
  onTestFinished(() => {
    useViewerStore.getState().reset();
    useTeamsStore.getState().reset();
  });
  const visited: string[] = [];
  registerShellNavigator((path) => visited.push(path));
  return visited;
}

test("two quick clicks open one chat, and nobody writes to himself", async () => {
  const visited = signIn();
  const asked: unknown[] = [];
  vi.stubGlobal("fetch", async (_url: string, { body }: RequestInit) => {
    asked.push(JSON.parse(String(body)));
    return Response.json({ data: { id: "c1", type: "PERSONAL_CHAT" } });
  });

  const client = new QueryClient();
  await Promise.all(["u1", "u1", "me"].map((id) => openPersonalChat(client, id)));
  expect(asked).toEqual([{ type: "PERSONAL_CHAT", user_ids: ["u1"] }]);
  expect(visited).toEqual(["/chats/c1"]);
});

test("whoever opens another chat while a new one is made stays there, without its quote", async () => {
  const visited = signIn();
  vi.stubGlobal("fetch", async () => {
    history.pushState(null, "", "/chats/other");
    return Response.json({ data: { id: "c1", type: "PERSONAL_CHAT" } });
  });
  onTestFinished(() => history.replaceState(null, "", "/"));
  await openPersonalChat(new QueryClient(), "u1", "> Зарплата\n\n");
  expect(visited).toEqual([]);
  const drafts = Object.entries(useThreadDraftsStore.getState().drafts);
  expect(drafts).toMatchObject([[expect.stringContaining(":c1"), { text: "> Зарплата\n\n" }]]);
});
