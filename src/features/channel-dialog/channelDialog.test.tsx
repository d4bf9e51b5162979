import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { getCallEntry } from "@/entities/calls/changes";
import { applyChannelCallEvent, forgetChannelCalls } from "@/entities/calls/channelCalls";
import { channelDialogKey } from "@/entities/channels/dialogKey";
import { parseChannel } from "@/entities/channels/records";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { type ThreadData, useThreadData } from "@/features/conversation/threadData";
import { setCurrentContour } from "@/shared/config/contours";
import { shouldPersistQuery } from "@/shared/lib/query/persister";
import { serveTests } from "@/shared/lib/testService";
import { ChannelDialogDataProvider } from "./ChannelDialogDataProvider";

const { control, joined, place, signIn } = serveTests({ kind: "registry" });
beforeAll(() => setCurrentContour("legacy"));
afterAll(() => setCurrentContour(null));
beforeEach(forgetChannelCalls);
const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });

let data: ThreadData;
function Screen() {
  data = useThreadData((it) => it);
  return null;
}

async function showChat(key: string, chatId: string): Promise<void> {
  await signIn();
  await useViewerStore.getState().init();
  useTeamsStore.setState({ activeWorkspaceId: "1" });
  const channel = parseChannel({ id: place(key).id, name: "Канал" });
  if (!channel) throw new Error(`No channel ${key}`);
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={client}>
      <ChannelDialogDataProvider channel={channel} chatId={chatId}>
        <Screen />
      </ChannelDialogDataProvider>
    </QueryClientProvider>,
  );
}

async function openChat(key: string, chatId: string): Promise<void> {
  await showChat(key, chatId);
  const opened = { threadId: channelDialogKey(place(key).id, chatId) };
  await vi.waitFor(() =>
    expect(data).toMatchObject({ place: opened, messages: { isLive: true, isLoading: false } }),
  );
}

const texts = () => data.messages.list.map(({ text }) => text);

test("who writes from outside is answered in the channel's name", async () => {
  await openChat("site", "Visitor-1");
  const before = texts().length;
  await control("POST", "/channels/site/Visitor-2", { do: "message", text: "Из другого чата" });
  await control("POST", "/channels/site/Visitor-1", { do: "message", text: "Вы открыты?" });
  await vi.waitFor(() => expect(texts().slice(before)).toEqual(["Вы открыты?"]));
  await data.act.sendMessage({ text: "Да" });
  await vi.waitFor(() => expect(texts().slice(before)).toEqual(["Вы открыты?", "Да"]));
  expect(data.messages.list.at(-1)?.authorId).toBe(data.messages.viewerId);
  const queries = client.getQueryCache().findAll({ queryKey: ["bridge-messages"] });
  expect(queries.map(shouldPersistQuery)).toEqual([false]);
});

test("an open chat follows its new name", async () => {
  await openChat("site", "Visitor-1");
  await joined(`team:channels:${place("site").id}:messages`);
  await control("POST", "/channels/site/Visitor-1", { do: "rename", title: "Матвей Ильич" });
  await vi.waitFor(() => expect(data.about.name).toBe("Матвей Ильич"), { timeout: 5000 });
});

test("a message that has come as an event has not failed, though its answer was lost", async () => {
  await openChat("site", "Visitor-4");
  await control("POST", "/rules", { method: "POST", path: "/client-api/channels/**", lose: true });
  await data.act.sendMessage({ text: "Уже едем" });
  const sent = data.messages.list.filter(({ text }) => text === "Уже едем");
  expect(sent).toMatchObject([{ status: "sent" }]);
});

test("the whole history comes, also while new messages move its pages", async () => {
  for (let index = 0; index < 120; index++) {
    await control("POST", "/channels/site/Visitor-3", { do: "message", text: `Строка ${index}` });
  }
  await openChat("site", "Visitor-3");
  await control("POST", "/channels/site/Visitor-3", { do: "message", text: "Строка 120" });
  await vi.waitFor(() => expect(texts().at(-1)).toBe("Строка 120"));
  while (data.messages.older.load) {
    await data.messages.older.load();
    await vi.waitFor(() => expect(data.messages.older.isLoading).toBe(false));
  }
  const lines = texts().filter((text) => text.startsWith("Строка"));
  expect(lines).toHaveLength(121);
  expect(new Set(lines).size).toBe(121);
});

const hearCall = (threadId: string, state: "ringing" | "active" | "ended") =>
  applyChannelCallEvent({
    channelId: place("phone").id,
    threadId,
    linkedThreadId: place("shared").id,
    state,
  });
const callOf = () => getCallEntry({ teamId: "1", threadId: place("shared").id });

test("a call from outside is shown in the thread that answers it, also once somebody else has taken it", async () => {
  await openChat("phone", "79000000412");
  await vi.waitFor(() => expect(data.about.callThreadId).toBe(place("shared").id));
  hearCall("79000000412", "ringing");
  await vi.waitFor(() => expect(callOf()?.participants).toMatchObject([{ name: "Марфа" }]));
  const ringing = callOf();
  flushSync(() => hearCall("79000000412", "active"));
  // Whoever talks to him here would be thrown out by a new one.
  expect(callOf()).toBe(ringing);
  expect(ringing?.isConnected).toBe(false);
  hearCall("79000000412", "ended");
  await vi.waitFor(() => expect(callOf()).toBeUndefined());
});

test("who telephones for the first time can be answered, and has a chat afterwards", async () => {
  const path = "/client-api/channels/phone/threads/**";
  await control("POST", "/rules", { path, times: 0, status: 404, error_code: "THREAD_NOT_FOUND" });
  hearCall("79000000417", "ringing");
  await showChat("phone", "79000000417");
  await vi.waitFor(() => expect(data.about).toMatchObject({ name: "+7 (900) 000-04-17", error: null }));
  expect(data.permissions).toMatchObject({ canCall: true, canSendMessages: false });
  await vi.waitFor(() => expect(callOf()).toBeDefined());

  await joined(`team:channels:${place("phone").id}:messages`);
  await control("DELETE", "/rules");
  await control("POST", "/channels/phone/79000000417", { do: "rename", title: "Прохор" });
  await vi.waitFor(() => expect(data.about.name).toBe("Прохор"), { timeout: 5000 });
  await vi.waitFor(() => expect(texts()).toContain("Звонок: 3 минуты"));
  expect(data.permissions.canSendMessages).toBe(true);
});
