import { beforeEach, expect, test } from "vitest";
import type { Publisher } from "../socket/publisher.ts";
import { deleteMessage, editMessage } from "./changes/changeMessage.ts";
import { archive, saveDraft } from "./changes/places.ts";
import { readThread } from "./changes/readThread.ts";
import { relate } from "./changes/relations.ts";
import { sendMessage } from "./changes/sendMessage.ts";
import { addToStream, setStatus } from "./changes/streamThreads.ts";
import { createWorld } from "./createWorld.ts";
import { differenceView } from "./difference.ts";
import { type PageStart, readAround, readCursor, readPage } from "./messagePages.ts";
import type { Stream, Thread } from "./records.ts";
import { sideOf } from "./sides.ts";
import { createClock } from "./systemClock.ts";
import { unreadOf } from "./unread.ts";
import { lastMessageView, messageView, readsOf } from "./views/messages.ts";
import { threadView } from "./views/threads.ts";
import type { World } from "./world.ts";

let world: World;
let clock: ReturnType<typeof createClock>;
let told: { userId: string; event: string; payload: Record<string, unknown> }[];

beforeEach(() => {
  told = [];
  const publisher: Publisher = {
    tell: (userId, _topic, event, payload) => told.push({ userId, event, payload }),
    announce: () => {},
    revoke() {},
    isConnected: () => true,
  };
  clock = createClock(Date.UTC(2026, 4, 12, 12));
  clock.freeze();
  const connect = () => publisher;
  world = createWorld({ kind: "fixed", seed: 1, clock, connect, mediaUrl: null, webDomain: "home.example" });
});

const id = (key: string) => world.keys.get(key)?.id ?? "";
const thread = (key: string) => world.threads.get(id(key)) as Thread;
const stream = (key: string) => world.streams.get(id(key)) as Stream;
const newest: PageStart = { direction: "older", sequence: Number.MAX_SAFE_INTEGER, only: null };

/** Follows the cursors from a page to the end, as the client scrolls. */
function walk(chat: Thread, start: PageStart, limit: number): number[] {
  const seen: number[] = [];
  for (let next: PageStart | null = start; next; ) {
    const page = readPage(world, chat, id("owner"), next, limit);
    seen.push(...page.messages.map(({ sequence }) => sequence));
    next = page.next ? readCursor(page.next) : null;
  }
  return seen;
}

test("scrolling either way from the first unread message shows every message once", () => {
  const long = thread("long");
  const all = long.log.all.map(({ sequence }) => sequence);
  expect(all).toHaveLength(5000);
  expect(walk(long, newest, 200)).toEqual(all.toReversed());

  const first = unreadOf(world, long, id("owner")).first;
  const start: PageStart = { direction: "newer", sequence: (first?.sequence ?? 0) - 1, only: null };
  const unread = readPage(world, long, id("owner"), start, 50);
  expect(unread.messages[0]).toBe(first);
  const newer = walk(long, start, 50);
  const older = walk(long, readCursor(unread.previous ?? "") ?? newest, 50);
  expect([...older.toReversed(), ...newer]).toEqual(all);
});

test("a page around a message joins what lies before and after it", () => {
  const long = thread("long");
  const all = long.log.all;
  for (const index of [0, 1, 2500, 4999]) {
    const anchor = all[index];
    if (!anchor) throw new Error("The history is too short");
    const page = readAround(world, long, id("owner"), anchor, 20);
    expect(page.messages).toHaveLength(20);
    expect(page.messages).toContain(anchor);
    const older = page.next ? walk(long, readCursor(page.next) ?? newest, 200) : [];
    const newer = page.previous ? walk(long, readCursor(page.previous) ?? newest, 200) : [];
    expect(older.length + 20 + newer.length).toBe(5000);
  }
});

test("what is unread counts other people's messages and ends with reading", () => {
  const team = thread("team");
  const [owner, kira] = [id("owner"), id("kira")];
  const before = unreadOf(world, team, owner).count;
  sendMessage(world, owner, team, { text: "Своё не в счёт" });
  const last = sendMessage(world, kira, team, { text: `@[user:${owner}] посмотри` });
  expect(unreadOf(world, team, owner)).toMatchObject({ count: before + 1, mentions: 1 });

  readThread(world, team, owner, last.sequence - 1);
  expect(unreadOf(world, team, owner)).toMatchObject({ count: 1, mentions: 1, first: last });
  readThread(world, team, owner);
  expect(unreadOf(world, team, owner)).toMatchObject({ count: 0, mentions: 0, first: null });
  const counts = told.findLast(({ userId, event }) => userId === owner && event === "unread_counts");
  expect(counts?.payload.counts).toEqual([expect.objectContaining({ thread_id: team.id, count: 0 })]);
});

test("in a thread of two streams people of the other stream don't learn what is said among members", () => {
  const [owner, lev, emma] = [id("owner"), id("lev"), id("emma")];
  const talk = thread("finance-1");
  addToStream(world, talk, owner, stream("sales"), null);
  readThread(world, talk, lev);
  told = [];
  sendMessage(world, owner, talk, { text: "Только для своих", streamId: id("finance") });
  expect(unreadOf(world, talk, lev).count).toBe(0);
  expect(told.map(({ userId }) => userId)).not.toContain(lev);
  expect(differenceView(world, talk, emma, { after: 0 }, 500)?.messages).not.toContainEqual(
    expect.objectContaining({ text: "Только для своих" }),
  );

  sendMessage(world, owner, talk, { text: "Для всех", streamId: id("finance"), toAll: true });
  expect(unreadOf(world, talk, lev).count).toBe(1);
});

test("a guest doesn't see the tag of what was said to the team, until it is used before everybody", () => {
  const room = thread("guestroom");
  const say = (toAll: boolean) =>
    sendMessage(world, id("owner"), room, { text: "Это #тайна", streamId: id("design"), toAll });
  const sees = (user: string) => JSON.stringify(threadView(world, room, id(user)).tags).includes("тайна");
  say(false);
  expect([sees("owner"), sees("guest")]).toEqual([true, false]);
  say(true);
  expect(sees("guest")).toBe(true);
});

test("a guest who reads has not read what was said to the team only", () => {
  const room = thread("guestroom");
  const say = (toAll: boolean) =>
    sendMessage(world, id("owner"), room, { text: "Привет", streamId: id("design"), toAll });
  const [shared, scoped] = [say(true), say(false)];
  const readers = () => readsOf(world, room, scoped).map(({ user_id }) => user_id);
  const readUpTo = () => threadView(world, room, id("owner")).read_outbox_max_id;

  readThread(world, room, id("guest"));
  expect([readers(), readUpTo()]).toEqual([[], shared.id]);
  const member = stream("design").userIds.find((userId) => userId !== id("owner")) ?? "";
  readThread(world, room, member);
  expect([readers(), readUpTo()]).toEqual([[member], scoped.id]);
});

test("the difference tells what has come and gone, in pages, or that it is too much", () => {
  const long = thread("long");
  const owner = id("owner");
  const { head } = long.log;
  const gone = long.log.all.at(-3);
  if (!gone) throw new Error("The history is too short");
  deleteMessage(world, long, gone);

  type Told = { messages: { sequence: number; deleted?: true }[]; next_cursor: string | null };
  const first = differenceView(world, long, owner, { after: head - 100 }, 60) as unknown as Told;
  const rest = differenceView(world, long, owner, { cursor: first.next_cursor ?? "" }, 60) as unknown as Told;
  const came = [...first.messages, ...rest.messages].filter(({ deleted }) => !deleted);
  expect(came.map(({ sequence }) => sequence)).toEqual(
    Array.from({ length: 100 }, (_, at) => head - 99 + at).filter((sequence) => sequence !== gone.sequence),
  );
  expect(first.messages).toContainEqual({ id: gone.id, sequence: gone.sequence, deleted: true });
  expect(rest.next_cursor).toBeNull();
  expect(differenceView(world, long, owner, { after: 10 }, 500)).toMatchObject({
    too_far_behind: true,
    messages: [],
  });
});

test("a service that ends drafts keeps each until its writer sends a message in that very chat", () => {
  world.missingFeatures.delete("draft_ends");
  const [owner, talk, plain] = [id("owner"), thread("dev-1"), thread("plain")];
  const draft = () => talk.states.get(owner)?.draft?.text;
  relate(world, owner, [sideOf(plain), sideOf(talk)]);
  saveDraft(world, talk, owner, { text: "Почти дописал", repliedId: null, quote: null, updatedAt: 1 });
  setStatus(world, talk, owner, stream("dev"), stream("dev").statuses.at(-1)?.id ?? null);
  sendMessage(world, owner, plain, { text: "Это попадёт и туда" });
  expect([talk.log.newest()?.text, draft()]).toEqual(["Это попадёт и туда", "Почти дописал"]);
  sendMessage(world, owner, talk, { text: "Дописал" });
  expect(draft()).toBeUndefined();
});

test("what is said to the team isn't copied to related chats", () => {
  const [owner, room, plain] = [id("owner"), thread("guestroom"), thread("plain")];
  relate(world, owner, [sideOf(room), sideOf(plain)]);
  sendMessage(world, owner, room, { text: "Для всех", streamId: id("design"), toAll: true });
  sendMessage(world, owner, room, { text: "Только для своих", streamId: id("design") });
  expect(plain.log.newest()?.text).toBe("Для всех");
});

test("a new message brings back the archived stream in which it was written", () => {
  const owner = id("owner");
  archive(world, { stream: stream("dev") }, owner, true);
  sendMessage(world, id("kira"), thread("dev-1"), { text: "Вы ещё здесь?" });
  expect(stream("dev").states.get(owner)?.archivedAt).toBeNull();
  const payload = { stream_id: id("dev"), archived_date: null };
  expect(told).toContainEqual({ userId: owner, event: "archive_updated", payload });
});

test("a corrected link gets its own card, unless the author wants none", () => {
  const team = thread("team");
  const message = sendMessage(world, id("owner"), team, { text: "https://example.com/old" });
  const card = () => messageView(world, team, message).web_page;
  const edit = (text: string) => editMessage(world, team, message, text);
  clock.advance(1000);
  edit("Вот: https://example.com/old");
  expect(card()).toMatchObject({ url: "https://example.com/old" });
  edit("https://example.com/new");
  expect(card()).toBeNull();
  clock.advance(1000);
  expect(card()).toMatchObject({ url: "https://example.com/new" });
  const links = team.links.filter(({ messageId }) => messageId === message.id);
  expect(links.map(({ link }) => link)).toEqual(["https://example.com/new"]);

  message.extras.web_page = null;
  edit("https://example.com/other");
  clock.advance(1000);
  expect(card()).toBeNull();
});

test.each([
  ["Меню (www.example.com/menu), не awww.example.com", "http://www.example.com/menu", true],
  ["Обсудим в http://home.example:5173/chats/5.", "http://home.example:5173/chats/5", false],
])("of %j the links hold %s, with a card: %s", (text, link, hasCard) => {
  const team = thread("team");
  const message = sendMessage(world, id("owner"), team, { text });
  clock.advance(1000);
  expect(team.links.filter(({ messageId }) => messageId === message.id)).toMatchObject([{ link }]);
  expect(messageView(world, team, message).web_page).toEqual(
    hasCard ? expect.objectContaining({ url: link }) : undefined,
  );
});

test("after a deletion the lists show each reader the last message that he may see", () => {
  const [owner, lev, talk] = [id("owner"), id("lev"), thread("finance-1")];
  addToStream(world, talk, owner, stream("sales"), null);
  const say = (text: string, toAll: boolean) =>
    sendMessage(world, owner, talk, { text, streamId: id("finance"), toAll });
  say("Для всех", true);
  say("Только для своих", false);
  const gone = say("Лишнее", true);
  deleteMessage(world, talk, gone);
  expect(lastMessageView(world, talk, owner)).toMatchObject({ text: "Только для своих" });
  expect(lastMessageView(world, talk, lev)).toMatchObject({ text: "Для всех" });
});
