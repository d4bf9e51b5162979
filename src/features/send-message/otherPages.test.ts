// @vitest-environment jsdom
import { QueryClient } from "@tanstack/react-query";
import { beforeEach, expect, test, vi } from "vitest";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import type { ThreadMessage } from "@/entities/messages/records";
import { listDeletions } from "@/entities/outbox/deletions";
import { pickThreadAdapter } from "@/features/thread-messages/adapter";
import { serveTests } from "@/shared/lib/testService";
import { asTeamId, toThreadId } from "@/shared/lib/wire/ids";
import { takeUpDeletions } from "./useLeftDeletions";
import { writingActs } from "./writingActs";

const { control, place, signIn } = serveTests();
const adapter = pickThreadAdapter("chat");

let conversation: Parameters<typeof writingActs>[0];
let message: ThreadMessage;

const messagesPath = () => `/as/owner/client-api${place("team").path}/messages`;

async function readStored(): Promise<string | undefined> {
  const { messages } = (await control("GET", messagesPath())) as { messages: { id: string; text: string }[] };
  return messages.find(({ id }) => id === message.id)?.text;
}

function setNetwork(isThere: boolean) {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(isThere);
  window.dispatchEvent(new Event(isThere ? "online" : "offline"));
}

beforeEach(async () => {
  await signIn("owner");
  const scope = { teamId: asTeamId("default"), threadId: toThreadId(place("team").id), streamId: null };
  const client = new QueryClient();
  conversation = { client, adapter, scope, author: () => ({ id: place("owner").id }) };
  const sent = await adapter.sendMessage(scope, { text: "В час", clientId: "c" });
  message = sent ?? expect.fail("not sent");
  client.setQueryData(threadMessagesCache.keys.list(scope), { pages: [[message]], pageParams: [null] });
});

test("a correction made without a network leaves what another device has written since", async () => {
  setNetwork(false);
  const edit = writingActs(conversation).updateMessage(message.id, "В два");
  const told = expect(edit).rejects.toThrow("Сообщение изменилось, пока не было сети");
  await control("PATCH", `${messagesPath()}/${message.id}`, { text: "В три" });
  setNetwork(true);
  await told;
  expect(await readStored()).toBe("В три");
  const { client, scope } = conversation;
  expect(threadMessagesCache.getThreadMessagesData(client, scope)?.pages[0]?.[0]?.text).toBe("В три");
});

test("a deletion that the service hadn't heard of when its page was closed goes out from another page", async () => {
  await writingActs(conversation).deleteMessage(message.id, () => {});
  const [deletion] = listDeletions();
  // Here it can still be undone.
  takeUpDeletions(new QueryClient())();
  expect(await readStored()).toBe("В час");

  const [key = ""] = Object.keys(localStorage).filter((key) => key.endsWith(message.id));
  localStorage.setItem(key, JSON.stringify({ ...deletion, page: "closed" }));
  takeUpDeletions(new QueryClient());
  await vi.waitFor(async () => expect(await readStored()).toBeUndefined());
  await vi.waitFor(() => expect(listDeletions()).toEqual([]));
});
