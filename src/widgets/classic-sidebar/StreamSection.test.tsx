import { act, type ComponentProps } from "react";
import { beforeEach, expect, test } from "vitest";
import { forgetConversations, tellConversation } from "@/entities/conversations/rows";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { StreamSection } from "./StreamSection";

const stream: SidebarItem = {
  kind: "stream",
  itemType: "STREAM",
  id: "5",
  title: "Склад",
  avatarUrl: null,
  unreadCount: 150,
  isMuted: false,
  isMentioned: false,
  mentionCount: 0,
  reactionCount: 0,
  pinnedAt: null,
  activityTs: 0,
  previewText: null,
  last: null,
};
const unreadThreads = Array.from({ length: 7 }, (_, index) => ({
  id: `${index}`,
  title: index ? `Чат ${index}` : "",
}));

beforeEach(() => {
  for (const { id } of unreadThreads) tellConversation(`1:${id}`, { is: "counted", unread: 1 });
  return forgetConversations;
});

async function show(rest: Partial<ComponentProps<typeof StreamSection>> = {}) {
  const { host } = await showOnTestPage(
    <StreamSection
      teamId="1"
      item={stream}
      unreadThreads={unreadThreads}
      isActive={false}
      openThreadId={undefined}
      onOpen={() => {}}
      {...rest}
    />,
  );
  const buttons = () => [...host.querySelectorAll("button")];
  return {
    names: () => buttons().map((button) => button.getAttribute("aria-label") ?? button.textContent),
    press: (name: string) =>
      act(async () =>
        buttons()
          .find((button) => (button.getAttribute("aria-label") ?? button.textContent) === name)
          ?.click(),
      ),
  };
}

const TOGGLE = "Развернуть чаты команды";
const chats = (count: number) =>
  unreadThreads.slice(0, count).map(({ title }) => expect.stringMatching(`^${title || "#0"}.*1$`));

test("of many unread chats five show until the rest is asked for", async () => {
  const section = await show({ pinnedThreads: [{ id: "9", title: "Важное" }] });
  expect(section.names()).toEqual(["Склад", TOGGLE, ...chats(5), "Показать все", "Важное"]);
  await section.press("Показать все");
  expect(section.names()).toEqual(["Склад", TOGGLE, ...chats(7), "Свернуть", "Важное"]);
  await act(async () => {
    tellConversation("1:6", { is: "counted", unread: 0 });
    await new Promise((resolve) => setTimeout(resolve));
  });
  expect(section.names()).toEqual(["Склад", TOGGLE, ...chats(6), "Свернуть", "Важное"]);
});

test("a stream that is folded or muted tells how much is unread, and a muted one can't be unfolded", async () => {
  const section = await show();
  await section.press(TOGGLE);
  expect(section.names()).toEqual([expect.stringMatching(/^Склад.*99\+$/), TOGGLE]);
  const muted = await show({ item: { ...stream, id: "6", isMuted: true } });
  expect(muted.names()).toEqual([expect.stringMatching(/^Склад.*99\+$/)]);
});
