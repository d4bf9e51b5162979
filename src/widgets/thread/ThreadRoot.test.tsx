import { QueryClient } from "@tanstack/react-query";
import { act, Profiler } from "react";
import { MemoryRouter } from "react-router";
import { beforeEach, expect, test, vi } from "vitest";
import { tellConversation } from "@/entities/conversations/rows";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { parseTeamOverview } from "@/entities/team-overview/records";
import { useThreadData } from "@/features/conversation/threadData";
import { createSampleConversation } from "@/features/sample-conversation/sampleConversation";
import { sampleMessage } from "@/features/sample-conversation/sampleMessages";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { usePinnedPanel } from "@/widgets/timeline/pinnedPanel";
import { useThreadViewModel } from "@/widgets/timeline/useThreadViewModel";
import { Thread } from "./Thread";
import { ThreadHeader } from "./ThreadHeader";

beforeEach(() => {
  vi.stubGlobal("fetch", () => new Promise(() => {}));
});

const LastText = () => useThreadData(({ messages }) => messages.list.at(-1)?.text);

test("a message that arrives draws neither the header nor the pins nor the composer", async () => {
  const conversation = createSampleConversation({ messages: [sampleMessage({ id: "first" })] });
  const onRender = vi.fn();
  const { host } = await showOnTestPage(
    <SampleThread conversation={conversation}>
      <Thread.Root>
        <Profiler id="around" onRender={onRender}>
          <ThreadHeader />
          <Thread.PinnedBanner />
          <Thread.Composer />
        </Profiler>
        <LastText />
      </Thread.Root>
    </SampleThread>,
  );
  await act(() => vi.dynamicImportSettled());
  onRender.mockClear();
  await act(async () => conversation.receive(sampleMessage({ id: "second", text: "Новое" })));
  expect(host.textContent).toContain("Новое");
  expect(onRender).not.toHaveBeenCalled();
});

let rowDraws = 0;
function Rows() {
  rowDraws += 1;
  useThreadViewModel(undefined);
  return null;
}

test("a message in another chat draws no message of the open one", async () => {
  const client = new QueryClient();
  const team = { teamId: "default" };
  const overview = { chats: [{ id: "other" }], digital_users: [{ id: 1, name: "Бот" }] };
  client.setQueryData(teamOverviewCache.keys.snapshot(team), parseTeamOverview({ data: overview }));
  await showOnTestPage(
    <MemoryRouter>
      <SampleThread client={client}>
        <Rows />
      </SampleThread>
    </MemoryRouter>,
  );
  const before = rowDraws;
  await act(async () => {
    tellConversation("default:other", { is: "counted", unread: 1 });
    await new Promise((resolve) => setTimeout(resolve));
  });
  expect(rowDraws).toBe(before);
});

test("a long message is folded when it was there as the chat had loaded, and whole when it comes later", async () => {
  vi.spyOn(Element.prototype, "clientHeight", "get").mockReturnValue(600);
  const letter = (id: string, createdAt: number) =>
    sampleMessage({ id, createdAt, text: `Начало ${id}\n${"строка\n".repeat(60)}Конец ${id}` });
  const conversation = createSampleConversation({ messages: [] });
  const draw = (messages: object) => (
    <MemoryRouter>
      <SampleThread conversation={conversation} messages={messages}>
        <Thread.Messages />
      </SampleThread>
    </MemoryRouter>
  );
  // Nothing is asked for until the viewer's access is known.
  const { host, show } = await showOnTestPage(draw({ loadedAt: 0 }));
  await show(draw({ loadedAt: 0, isFetching: true }));
  await act(async () => conversation.receive(letter("первого", 1000)));
  await show(draw({}));
  await vi.waitFor(() => expect(host.textContent).toContain("Начало первого"));
  expect(host.textContent).not.toContain("Конец первого");
  await act(async () => conversation.receive(letter("второго", 2000)));
  await vi.waitFor(() => expect(host.textContent).toContain("Конец второго"));
});

let panel: ReturnType<typeof usePinnedPanel>;
function Panel() {
  panel = usePinnedPanel();
  return null;
}

test("the panel of pinned messages is closed when one comes back from another conversation", async () => {
  const draw = (id: string) => (
    <SampleThread about={{ id }}>
      <Thread.Root>
        <Panel />
      </Thread.Root>
    </SampleThread>
  );
  const { show } = await showOnTestPage(draw("1"));
  await act(async () => panel[1](true));
  expect(panel[0]).toBe(true);
  await show(draw("2"));
  await show(draw("1"));
  expect(panel[0]).toBe(false);
});
