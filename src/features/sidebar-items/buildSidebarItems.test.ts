import { expect, test } from "vitest";
import type { SidebarActivityEntry } from "@/entities/team-overview/activityStore";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { buildSidebarItems, resolveItemPreview } from "./buildSidebarItems";
import { messagePreviewLine } from "./messagePreview";
import { chatSources, guestThreadSources } from "./sidebarSources";

const pin = (pinnedAt: number, pinPosition?: number, folderId: string | null = null) => ({
  pins: [{ folderId, pinnedAt, pinPosition }],
});
const source = (id: string, rest: object = {}) => ({
  ...{ id, title: id, type: "GROUP_CHAT", unreadCount: 0, isMuted: false, unreadThreads: [] },
  ...{
    lastActivityTs: null,
    mutedUntil: null,
    bridgeId: "b",
    externalThreadId: null,
    bridgeName: null,
    streamId: "s",
  },
  ...rest,
});
const idsOf = (items: { id: string }[]) => items.map(({ id }) => id).join(" ");

test("pinned items stand first by their places, the others by what happened last", () => {
  const sources = {
    bridgeThreads: [source("dialog")],
    bridges: [source("bridge")],
    streams: [source("stream"), source("busy-stream", { sourceActivityTs: 9 })],
    chats: [
      source("chat"),
      source("second", pin(1, 2)),
      source("old-pin", pin(5)),
      source("first", pin(7, 1)),
      source("older-pin", pin(4)),
      source("in-folder", pin(1, 1, "F")),
      source("busy-chat", { sourceActivityTs: 50 }),
      source("unknown", { type: "SOMETHING_NEW" }),
    ],
    guestThreads: [source("guest")],
  };
  expect(idsOf(buildSidebarItems(sources))).toBe(
    "first second older-pin old-pin busy-chat busy-stream dialog bridge stream chat in-folder guest",
  );
  const inFolder = buildSidebarItems({
    ...sources,
    activeFolderId: "F",
    allowedBridgeIds: new Set(),
    allowedBridgeThreadIds: new Set(),
    allowedStreamIds: new Set(["stream"]),
    allowedChatIds: new Set(["first", "in-folder"]),
  });
  expect(idsOf(inFolder)).toBe("in-folder stream first");
});

test.each<[string, SidebarActivityEntry | undefined, string | undefined, number, string | null]>([
  ["the service's newer one", { lastActivity: 5, previewText: "here", previewTs: 5 }, "there", 6, "there"],
  [
    "the one seen here at the same time",
    { lastActivity: 5, previewText: "here", previewTs: 5 },
    "there",
    5,
    "here",
  ],
  ["the service's when nothing was seen", undefined, "there", 0, "there"],
  [
    "a picture's name for its link",
    { lastActivity: 5, previewText: "Анна: https://a.example/b.gif" },
    undefined,
    0,
    "Анна: 🖼️ GIF",
  ],
  ["nothing", { lastActivity: 5 }, undefined, 9, null],
])("a row shows %s", (_, activity, serverPreview, serverTs, shown) => {
  expect(resolveItemPreview(activity, serverPreview, serverTs).text).toBe(shown);
});

test("mentions are those that the service counts, else those that were seen here", () => {
  const seen = { lastActivity: 1, mentionedAt: 1, mentionCount: 2 };
  const unreadThreads = [
    { id: "a", unreadCount: 5 },
    { id: "b", unreadCount: 1 },
  ];
  const streams = [
    source("told", { unreadCount: 6, unreadThreads, state: { mentions: 0 } }),
    source("untold", { unreadCount: 6, unreadThreads }),
    source("read", {}),
  ];
  const items = buildSidebarItems({ streams, activityOf: () => seen });
  expect(items.map(({ mentionCount, isMentioned }) => [mentionCount, isMentioned])).toEqual([
    [0, false],
    [3, true],
    [0, false],
  ]);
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
    { id: "g", title: "Комната", unreadCount: 4, activityTs: 0 },
    { id: "r", title: "", unreadCount: 1, preview: "Готово", activityTs: 7 },
  ];
  const items = buildSidebarItems({
    chats: chatSources(overview, rooms),
    guestThreads: guestThreadSources(overview),
  });
  expect(items).toMatchObject([
    { id: "g", title: "Комната", unreadCount: 4, previewText: "Анна: Привет", previewFromServer: true },
    { id: "r", title: "Без названия", previewText: "Готово", activityTs: 7 },
    { id: "p", title: "анна", isDirect: true, peerUserId: "1", isMuted: true },
    { id: "q", peerUserId: null, previewText: null, previewFromServer: true },
    { id: "s", title: "Уведомления", itemType: "SYSTEM_CHAT" },
    { id: "t", title: "Чат", kind: "thread", streamId: "x" },
  ]);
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
