// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { teamChatsCache } from "@/entities/chats/cache";
import { parseChatPayload } from "@/entities/chats/records";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { normalizeThreadsAnswer } from "@/entities/streams/threadRows";
import { seedThreadMessagesFromLists } from "./placeholder";

test("a chat opened from a list shows the last message until its own are loaded", () => {
  const client = new QueryClient();
  const stream = { teamId: "default", streamId: "7" };
  const author = { user_id: 3, user_name: "Анна" };
  const last_message = { id: "M1", text: "Готово", type: "message", created_date: 1_798_278_454_891, author };
  const page = normalizeThreadsAnswer({ data: { threads: [{ id: 5, last_message }, { id: 6 }] } });
  const key = boardThreadsCache.keys.list({ ...stream, view: "kanban" });
  client.setQueryData(key, { pages: [page], pageParams: [0] });

  const [message] = seedThreadMessagesFromLists(client, { ...stream, threadId: "5" })?.pages[0] ?? [];
  expect(message).toMatchObject({
    id: "M1",
    threadId: "5",
    text: "Готово",
    createdAt: 1_798_278_454_891,
    authorId: "3",
    authorName: "Анна",
    isPartial: true,
  });
  for (const other of [
    { ...stream, threadId: "6" },
    { ...stream, streamId: "8", threadId: "5" },
  ]) {
    expect(seedThreadMessagesFromLists(client, other)).toBeUndefined();
  }

  const group = parseChatPayload({ id: 8, type: "GROUP_CHAT", last_message });
  const chats = { threads: group ? [group] : [], totalCount: 1, limit: 50, skip: 0 };
  client.setQueryData(teamChatsCache.keys.list("default"), chats);
  const seeded = seedThreadMessagesFromLists(client, { teamId: "default", threadId: "8" });
  expect(seeded?.pages).toMatchObject([[{ id: "M1", text: "Готово", type: "message", authorName: "Анна" }]]);
  client.clear();
});
