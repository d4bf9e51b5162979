// @vitest-environment jsdom
import { expect, onTestFinished, test } from "vitest";
import { forgetConversations, readConversation } from "@/entities/conversations/rows";
import { normalizeThreadsAnswer } from "@/entities/streams/threadRows";
import { tellOverview } from "@/entities/team-overview/answers";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { buildChatRows } from "./chatRows";

const message = (text: string, at: number, rest = {}) => ({
  last_message: { id: at, text, created_date: at, author: { user_name: "Анна" }, ...rest },
});
const { threads } = normalizeThreadsAnswer({
  data: {
    threads: [
      { id: 1, title: "Новый", status: { id: 7 }, unread_messages_count: 5, ...message("Да", 300) },
      { id: 2, title: "Старый", ...message("", 100, { attachments: [{ id: 1, type: "MEDIA" }] }) },
      {
        id: 3,
        title: "",
        ...message("Статус изменён: В работе", 200, { type: "thread_status_updated" }),
      },
      { id: 4, title: "Пустой", created_date: 50 },
    ],
  },
}).data;
const older = normalizeThreadsAnswer({ data: [{ id: 9, title: "Давний", ...message("Ждём", 10) }] }).data;
const pinned = [...older.threads, ...threads.slice(1, 2)].map((thread) => ({ ...thread, thread }));

const rowsOf = (options: Partial<Parameters<typeof buildChatRows>[0]> = {}) =>
  buildChatRows({
    threads,
    pinned: [],
    statusId: null,
    stream: undefined,
    rowOf: readConversation,
    ...options,
  });
const idsOf = (rows: { id: string }[]) => rows.map(({ id }) => id).join();

test("pinned chats come first, also those that are too old to be loaded yet; then the last active", () => {
  expect(idsOf(rowsOf())).toBe("1,3,2,4");
  expect(idsOf(rowsOf({ pinned }))).toBe("2,9,1,3,4");
  expect(idsOf(rowsOf({ pinned, statusId: "7" }))).toBe("1");
});

test("a row tells the last message, whatever it was", () => {
  const texts = rowsOf().map(({ title, lastMessage, lastMessageWithAuthor }) => [
    title,
    lastMessage,
    lastMessageWithAuthor,
  ]);
  expect(texts).toEqual([
    ["Новый", "Да", false],
    ["Без названия", "Анна: Статус изменён: В работе", true],
    ["Старый", "Медиа", false],
    ["Пустой", undefined, false],
  ]);
});

test.each<[string, object | null, object]>([
  ["the row, while nothing else is known", null, { unreadCount: 5, isMentioned: false }],
  ["the overview, once it names the unread chats", { unread_threads: [] }, { unreadCount: 0 }],
  [
    "mentions where the service counts them, also in a chat that was read",
    {
      unread_mentions_count: 2,
      unread_threads: [{ id: "1", name: "Новый", unread_messages_count: 0, unread_mentions_count: 2 }],
    },
    { unreadCount: 0, isMentioned: true, mentionCount: 2 },
  ],
  [
    "new reactions, also in a chat that was read",
    { unread_threads: [{ id: "1", name: "Новый", unread_reactions_count: 3 }] },
    { unreadCount: 0, reactionCount: 3 },
  ],
])("what is unread comes from %s", (_, overview, expected) => {
  const told = parseTeamOverview({ data: { streams: overview ? [{ id: 5, ...overview }] : [] } });
  tellOverview("t", told);
  onTestFinished(forgetConversations);
  const [stream] = told.streams;
  expect(rowsOf({ stream, rowOf: (id) => readConversation(`t:${id}`) })[0]).toMatchObject(expected);
});
