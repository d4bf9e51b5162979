import { createRoot } from "react-dom/client";
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { addChatMembers, convertChatToStream, createChat } from "@/entities/chats/api";
import { getStream, migrateThreads } from "@/entities/streams/api";
import { fetchTeamOverview } from "@/entities/team-overview/api";
import { setCurrentContour } from "@/shared/config/contours";
import { serveTests } from "@/shared/lib/testService";
import { addThreadToStream, createThread, getThread, updateThread } from "./api";
import { useThreadTyping } from "./useThreadTyping";

const TEAM = "1";

// Here all places and people have numbers, which the service refuses as texts.
const { place, signIn } = serveTests({ kind: "registry" });
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));
beforeEach(() => signIn());

async function memberIds(...keys: string[]): Promise<string[]> {
  const { users } = await fetchTeamOverview(TEAM);
  return keys.map((key) => users.find(({ uuid }) => uuid === place(key).id)?.id ?? "");
}

test("a chat is made, changed and moved where places and people have numbers", async () => {
  const [owner = "", kira = "", admin = ""] = await memberIds("owner", "kira", "admin");
  const [dev, support] = [place("dev").id, place("support").id];
  const { statuses, customFields } = await getStream(TEAM, dev);
  const [first, second] = statuses.map(({ id }) => id);
  const field = customFields.find(({ type }) => type === "TEXT")?.id ?? "";
  const created = await createThread(TEAM, {
    stream_id: dev,
    title: "Печь",
    relation_thread_ids: [place("dev-1").id],
    status_id: second,
    responsible_user_id: kira,
    user_ids: [kira],
  });
  const id = String(created?.id);
  const read = () => getThread(TEAM, id);
  expect(await read()).toMatchObject({ status: { id: second }, responsibleUser: { id: kira } });

  await updateThread(TEAM, id, {
    status_id: first,
    responsible_user_id: admin,
    user_ids: [owner, admin],
    custom_fields: [{ field_id: field, value: "Ржаной" }],
  });
  expect(await read()).toMatchObject({
    status: { id: first },
    responsibleUser: { id: admin },
    customFields: expect.arrayContaining([{ fieldId: field, value: "Ржаной" }]),
  });

  const status = (await getStream(TEAM, support)).statuses[0]?.id ?? "";
  await addThreadToStream(TEAM, id, { streamId: support, statusId: status });
  expect((await read())?.streams).toHaveLength(2);
  const target = { stream_id: support, status_id: status };
  const moved = await migrateThreads(TEAM, {
    filter: { stream_id: dev, thread_id: place("dev-1").id },
    migrate_to: target,
  });
  expect(moved.migratedCount).toBe(1);
});

test("a group is made of people with numbers, grows, and becomes a stream's chat", async () => {
  const [kira = "", admin = ""] = await memberIds("kira", "admin");
  const { id } = await createChat(TEAM, { type: "GROUP_CHAT", title: "Смена", user_ids: [kira] });
  await addChatMembers(TEAM, id, { user_ids: [admin], show_history: true });
  expect((await getThread(TEAM, id, { resource: "chat" }))?.users).toHaveLength(3);
  const stream = place("dev").id;
  const status_id = (await getStream(TEAM, stream)).statuses[0]?.id;
  expect(await convertChatToStream(TEAM, id, { stream_id: stream, status_id })).toEqual({
    streamId: stream,
    threadId: id,
  });
});

const pushEvent = vi.fn(async (topic: string, event: string) => ({
  topic,
  event,
  status: "ack_ok" as const,
}));
const line = { topic: "t", chatId: "7", useTopic: () => ({ isTopicReady: true, joinCount: 1, pushEvent }) };

function Composer() {
  const options = { teamId: "", threadId: "7", currentUserId: "1", token: "t", line };
  const { notifyInputChange } = useThreadTyping(options);
  return <input ref={() => notifyInputChange("При")} />;
}

test("whoever types tells it of the chat by its number", async () => {
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => root.unmount());
  root.render(<Composer />);
  await vi.waitFor(() =>
    expect(pushEvent).toHaveBeenCalledWith("t", "thread_typing_start", { thread_id: 7 }),
  );
});
