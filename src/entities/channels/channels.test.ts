import { QueryClient } from "@tanstack/react-query";
import { afterAll, beforeAll, expect, test } from "vitest";
import { isAdminOrOwner, type TeamMember } from "@/entities/team-overview/records";
import { setCurrentContour } from "@/shared/config/contours";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { channelsCache } from "./cache";
import { addCallsToChats } from "./calls";
import { parseChannelEvent } from "./events";
import { channelKindStyle } from "./kindStyle";
import { hasMoreChats, mergeChatPages, visibleChannels } from "./queries";
import { nextWay } from "./realtime";
import {
  type Channel,
  type ChannelChat,
  parseChannel,
  parseChannelChat,
  parseChannelMessage,
} from "./records";

beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));

const channel = (fields: object = {}) => parseChannel({ id: 5, name: "Сайт", ...fields }) as Channel;
const chat = (id: string, fields: object = {}) =>
  parseChannelChat({ id, title: id, ...fields }) as ChannelChat;

test.each([
  ["everybody's", {}, true],
  ["one that names him", { user_ids: [7] }, true],
  ["one that he manages", { user_ids: [8], user_admins: [{ id: 7 }] }, true],
  ["one of others", { user_ids: [8] }, false],
  ["one of agents", { agent_ids: [1] }, false],
])("of the channels a member sees %s: %s", (_, fields, isSeen) => {
  const channels = [channel(fields)];
  const member = { id: "7", type: "USER" } as TeamMember;
  const admin = { id: "9", type: "ADMIN" } as TeamMember;
  expect(isAdminOrOwner(admin)).toBe(true);
  expect(visibleChannels(channels, member)).toHaveLength(isSeen ? 1 : 0);
  expect(visibleChannels(channels, admin)).toEqual(channels);
  expect(visibleChannels(channels, undefined)).toEqual(channels);
});

test("a message is read whichever way the service has written it", () => {
  const wire = { id: 3, value: "Вы открыты?", author: { user_id: "contact-1", user_name: "Матвей" } };
  const read = (fields: object) => parseChannelMessage({ ...wire, ...fields }, "t");
  expect(read({ created_date: 1_700_000_000 })).toMatchObject({
    id: "3",
    text: "Вы открыты?",
    authorId: "contact-1",
    authorName: "Матвей",
    authorKind: "bridge_user",
    createdAt: 1_700_000_000_000,
  });
  expect(read({ created_date: 1_700_000_000_123 })?.createdAt).toBe(1_700_000_000_123);
  expect(read({ attachments: [{ type: "IMAGE" }, { type: "audio" }] })?.attachments).toEqual([
    { id: "3:0", type: "media" },
    { id: "3:1", type: "file" },
  ]);
  expect(parseChannelMessage({ id: 4, text: "Линия закрыта" }, "t")?.authorName).toBe("Система");
  expect(parseChannelMessage({ value: "Без id" }, "t")).toBeNull();
  fuzzRecord({ ...wire, attachments: [{ type: "IMAGE" }], reads: [{ user_id: 7 }] }, (value) =>
    parseChannelMessage(value, "t"),
  );
  fuzzRecord({ id: 5, user_ids: [7], user_admins: [{ id: 7 }], can_edit: true }, parseChannel);
  fuzzRecord({ id: 1, last_message: wire, linked_thread_id: 2 }, parseChannelChat);
});

test("a chat that has moved between two pages is listed once", () => {
  const pages = [
    [chat("a"), chat("b")],
    [chat("b"), chat("c")],
  ];
  expect(mergeChatPages({ pages }).map(({ id }) => id)).toEqual(["a", "b", "c"]);
  expect(hasMoreChats(pages)).toBe(true);
});

test("the chats of a channel end where a page brings nothing new", () => {
  const first = [chat("a"), chat("b")];
  expect(hasMoreChats([first])).toBe(true);
  expect(hasMoreChats([first, []])).toBe(false);
  expect(hasMoreChats([first, first])).toBe(false);
});

test("who calls for the first time stands before the other chats, by his number", () => {
  const call = { channelId: "5", linkedThreadId: null, state: "ringing" as const };
  const chats = [chat("79000000412", { title: "Марфа" })];
  const calls = [
    { ...call, threadId: "79000000412" },
    { ...call, threadId: "79000000999" },
    { ...call, threadId: "desk" },
  ];
  const shown = addCallsToChats(chats, calls);
  expect(shown.areAllListed).toBe(false);
  expect(shown.chats.map(({ title, callState }) => [title, callState])).toEqual([
    ["+7 (900) 000-09-99", "ringing"],
    ["desk", "ringing"],
    ["Марфа", "ringing"],
  ]);
});

test.each([
  [
    { thread_id: 7, channel_id: 5 },
    { kind: "message_added", chatId: "7" },
  ],
  [{ message: { thread_id: "Visitor-1" } }, { kind: "message_added", chatId: "Visitor-1" }],
  [
    { id: 8, last_message: {} },
    { kind: "message_added", chatId: "8" },
  ],
  [{ thread_id: 7, channel_id: 6 }, null],
  ["?", null],
])("on the topic of a channel %j is %j", (payload, event) => {
  expect(parseChannelEvent("5", "thread_message_added", payload)).toEqual(event);
});

test.each([
  ["the line doesn't answer", { reason: "join_timeout" }, 1],
  ["it gives up", { fatal: true, joinReason: "DATABASE_ERROR" }, 1],
  ["the viewer may not hear it", { fatal: true, joinReason: " access_denied " }, 0],
])("when %s, another socket is tried or not", (_, error, way) => {
  expect(nextWay(0, error)).toBe(way);
  expect(nextWay(3, error)).toBe(3);
});

test.each([
  ["tg_support", "Поддержка", "Telegram"],
  ["some-bot-telegram", "", "Telegram Bot"],
  ["sms-line", "", "SMS"],
  ["maximum", "", "Канал"],
])("the kind %s is known as what it is", (id, name, label) => {
  expect(channelKindStyle(id, name).label).toBe(label);
  expect(channelKindStyle(id, name)).toEqual(channelKindStyle(id, name));
});

test("a new channel is listed once, and gone with its chats when it is deleted", () => {
  const client = new QueryClient();
  const { keys, insertChannel, removeChannel } = channelsCache;
  client.setQueryData(keys.list("1"), [channel()]);
  client.setQueryData([...keys.chats("1", "6"), 50, null], []);
  insertChannel(client, "1", channel({ id: 6 }));
  insertChannel(client, "1", channel({ id: 6 }));
  expect(client.getQueryData<Channel[]>(keys.list("1"))?.map(({ id }) => id)).toEqual(["5", "6"]);
  removeChannel(client, "1", "6");
  expect(client.getQueryData(keys.list("1"))).toEqual([channel()]);
  expect(client.getQueriesData({ queryKey: keys.chats("1", "6") })).toEqual([]);
});
