// @vitest-environment jsdom
import { beforeEach, expect, test } from "vitest";
import {
  forgetConversations,
  readConversation,
  streamRowId,
  tellConversation,
} from "@/entities/conversations/rows";
import { tellOverview } from "@/entities/team-overview/answers";
import { messagePreviewLine } from "@/entities/team-overview/messagePreview";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { buildSidebarItems } from "./buildSidebarItems";
import { chatSources, guestThreadSources } from "./sidebarSources";

const pin = (pinnedAt: number, pinPosition?: number, folderId: string | null = null) => ({
  pins: [{ folderId, pinnedAt, pinPosition }],
});
const source = (id: string, rest: object = {}) => ({
  id,
  title: id,
  type: "GROUP_CHAT",
  bridgeId: "b",
  externalThreadId: null,
  bridgeName: null,
  streamId: "s",
  ...rest,
});
const rowOf = (id: string) => readConversation(`t:${id}`);
beforeEach(forgetConversations);
const idsOf = (items: { id: string }[]) => items.map(({ id }) => id).join(" ");

test("pinned items stand first by their places, the others by what happened last", () => {
  const sources = {
    bridgeThreads: [source("dialog")],
    bridges: [source("bridge")],
    streams: [source("stream"), source("busy-stream")],
    chats: [
      source("chat"),
      source("second", pin(1, 2)),
      source("old-pin", pin(5)),
      source("first", pin(7, 1)),
      source("older-pin", pin(4)),
      source("in-folder", pin(1, 1, "f")),
      source("busy-chat"),
      source("unknown", { type: "SOMETHING_NEW" }),
    ],
    guestThreads: [source("guest")],
    rowOf: (id: string) => ({
      ...readConversation(id),
      activeAt: { "stream-busy-stream": 9, "busy-chat": 50 }[id] ?? 0,
    }),
  };
  expect(idsOf(buildSidebarItems(sources))).toBe(
    "first second older-pin old-pin busy-chat busy-stream dialog bridge stream chat in-folder guest",
  );
  const inFolder = buildSidebarItems({
    ...sources,
    activeFolderId: "f",
    allowedBridgeIds: new Set(),
    allowedBridgeThreadIds: new Set(),
    allowedStreamIds: new Set(["stream"]),
    allowedChatIds: new Set(["first", "in-folder"]),
  });
  expect(idsOf(inFolder)).toBe("in-folder stream first");
});

test("a stream has the mentions of its chats, where the service doesn't count them itself", () => {
  const unread_threads = [
    { id: "a", unread_messages_count: 5 },
    { id: "b", unread_messages_count: 1 },
  ];
  const stream = { unread_messages_count: 6, unread_threads };
  for (const id of ["a", "b"]) {
    tellConversation(`t:${id}`, { is: "counted", unread: 5, mentions: 2 });
  }
  const streams = [
    { ...stream, id: "told", unread_mentions_count: 0 },
    { ...stream, id: "untold" },
    { id: "read" },
  ];
  tellOverview("t", { ...parseTeamOverview({ data: { streams } }), askedAt: Date.now() });
  expect(["told", "untold", "read"].map((id) => rowOf(streamRowId(id)).mentions)).toEqual([0, 3, 0]);
});

test("each conversation of the overview becomes the row that it is", () => {
  const message = { id: "m", text: "Привет", type: "message", author: { user_id: 1, user_name: "Анна" } };
  const overview = parseTeamOverview({
    data: {
      users: [
        { id: 1, name: "Анна" },
        { id: 2, name: "Борис" },
        { id: 3, name: " борис " },
      ],
      chats: [
        { id: "G", type: "GROUP_CHAT", last_message: { ...message, created_date: 1.7e12 } },
        { id: "P", type: "PERSONAL_CHAT", name: "анна", notifications: { type: "MENTIONS" } },
        { id: "Q", type: "PERSONAL_CHAT", name: "Борис", last_message: null },
        { id: "S", type: "SYSTEM_CHAT" },
      ],
      guest_threads: [{ id: "T", stream_id: "X", name: "" }],
    },
  });
  const rooms = [
    { id: "g", title: "Комната" },
    { id: "r", title: "" },
  ];
  tellOverview("t", overview);
  const items = buildSidebarItems({
    chats: chatSources(overview, rooms),
    guestThreads: guestThreadSources(overview),
    rowOf,
  });
  expect(items).toMatchObject([
    { id: "g", title: "Комната", previewText: "Анна: Привет", previewFromServer: true },
    { id: "r", title: "Без названия" },
    { id: "p", title: "анна", isDirect: true, peerUserId: "1", isMuted: true },
    { id: "q", peerUserId: null, previewText: null, previewFromServer: true },
    { id: "s", title: "Уведомления", itemType: "SYSTEM_CHAT" },
    { id: "t", title: "Чат", kind: "thread", streamId: "x" },
  ]);
});

test("a message that is a picture's address shows as a picture", () => {
  const text = "https://a.example/b.gif";
  expect(messagePreviewLine({ text, authorName: "Анна", createdAt: 1 })).toBe("Анна: 🖼️ GIF");
});

test("the last line names the address that was put into a field", () => {
  const type = "thread_custom_field_updated";
  const text = "Поле «Макет» изменено: https://a.example/b";
  expect(messagePreviewLine({ text, type, createdAt: 1 })).toBe(text);
});

test.each<[string, { type?: string; attachments?: object[]; sticker?: object }, string]>([
  ["its files by their kinds", { attachments: [{ type: "MEDIA" }, { type: "FILE" }] }, "Анна: Фото, файл"],
  ["its sticker", { sticker: { emojis: ["🎉"] } }, "Анна: Стикер 🎉"],
  ["that there is something", { attachments: [{}] }, "Анна: Вложение"],
])("of a message without a text the list tells %s", (_, message, line) => {
  expect(messagePreviewLine({ text: "", authorName: "Анна", createdAt: 1, ...message })).toBe(line);
});

test("a message is told without its marks, from its first line on", () => {
  const message = { text: "- [ ] **хлеб**\n- [x] сыр", authorName: "Анна", createdAt: 1 };
  expect(messagePreviewLine(message)).toBe("Анна: ☐ хлеб ☑ сыр");
});
