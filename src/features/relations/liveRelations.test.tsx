import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { getStreamThreadsForTeam } from "@/entities/streams/api";
import { useThreadDetailsTopic } from "@/entities/threads/realtime";
import { threadTopicFor } from "@/shared/lib/addresses/topics";
import { failureText } from "@/shared/lib/http/failureText";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil, showOnTestPage } from "@/shared/ui/showOnTestPage";
import { laterChanges } from "./laterChanges";
import type { ThreadRelationsData } from "./relationEntry";
import { useThreadNeighbourRelations } from "./useThreadNeighbourRelations";

const TEAM = "default";

const { control, place, signIn } = serveTests();
let client: QueryClient;
let root: Root;
let shown: ThreadRelationsData;

beforeEach(async () => {
  await signIn();
  client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  root = createRoot(document.createElement("div"));
});
afterEach(() => {
  root.unmount();
  client.clear();
  // The next test waits for a list of its own.
  shown = { ...shown, list: undefined };
});

/** What the user reads of a refused change. */
const told = (change: Promise<void>) =>
  change.then(
    () => null,
    (error) => failureText(error, "Не вышло"),
  );

const titles = () => shown.list?.map(({ title }) => title);

function Screen({ useIt }: { useIt: () => ThreadRelationsData }) {
  shown = useIt();
  return null;
}

const screen = (useIt: () => ThreadRelationsData) => (
  <QueryClientProvider client={client}>
    <Screen useIt={useIt} />
  </QueryClientProvider>
);
const show = (useIt: () => ThreadRelationsData) => root.render(screen(useIt));

test("nobody waits for relations that aren't asked for, and those that didn't load can be asked for again", async () => {
  const { id, stream_id } = place("sales-1");
  const open = (canViewRelations: boolean) => () =>
    useThreadNeighbourRelations({
      teamId: TEAM,
      threadId: id,
      resolvedStreamId: stream_id,
      canViewRelations,
      isReady: true,
    });
  show(open(false));
  await vi.waitFor(() => expect(shown).toMatchObject({ isLoading: false, retry: undefined }));
  const path = `/client-api/streams/${stream_id}/threads/${id}/relations`;
  await control("POST", "/rules", { method: "GET", path, status: 400, times: 1 });
  root.render(null);
  show(open(true));
  await vi.waitFor(() => expect(shown.retry).toBeDefined());
  shown.retry?.();
  await vi.waitFor(() => expect(shown).toMatchObject({ list: expect.any(Array), retry: undefined }));
});

test("a relation that is made elsewhere while the line is cut shows after it", async () => {
  const { id, stream_id: streamId } = place("sales-1");
  let joins = 0;
  await showOnTestPage(
    screen(() => {
      const token = useTeamTokenQuery(TEAM).data;
      joins = useThreadDetailsTopic({ teamId: TEAM, threadId: id, token, streamId }).joinCount;
      return useThreadNeighbourRelations({
        teamId: TEAM,
        threadId: id,
        resolvedStreamId: streamId,
        canViewRelations: true,
        isReady: true,
      });
    }),
  );
  await drawUntil(() => expect([titles(), joins]).toEqual([expect.any(Array), 1]));
  // Whoever has just come has missed nothing.
  vi.setSystemTime(Date.now() + 5000);
  onTestFinished(() => void vi.useRealTimers());

  await control("POST", "/sockets/refuse", { times: 1 });
  await control("POST", "/sockets/close", { abrupt: true });
  const sides = [place("sales-1"), place("news-1")].map((chat) => ({
    type: "stream_thread",
    stream_id: chat.stream_id,
    thread_id: chat.id,
  }));
  await control("POST", "/as/owner/client-api/relations", { sides });
  const topic = threadTopicFor("thread", id, streamId);
  await control("POST", "/topics", { topic, user: "owner", do: "forget" });
  await drawUntil(() => expect(shown.list?.map((relation) => relation.id)).toContain(place("news-1").id));
});

describe("relations between chats", () => {
  beforeEach(async () => {
    const { id, stream_id } = place("sales-1");
    show(() =>
      useThreadNeighbourRelations({
        teamId: TEAM,
        threadId: id,
        resolvedStreamId: stream_id,
        canViewRelations: true,
        isReady: true,
      }),
    );
    await vi.waitFor(() => expect(shown.list).toBeDefined());
  });

  test("are made with a chat that is there, and with a new one", async () => {
    const before = titles() ?? [];
    const news = place("news-1");
    await shown.onAddRelation(news.id, news.stream_id);
    await shown.onCreateAndAddRelation(news.stream_id ?? "", "  Смежный чат ");
    await vi.waitFor(() => {
      expect(titles()?.length).toBe(before.length + 2);
      expect(shown.list?.at(-1)).toMatchObject({
        title: "Смежный чат",
        kind: "stream_thread",
        stream: { id: news.stream_id },
      });
    });
  });

  test.each([
    ["its relation fails", { path: "/client-api/relations", status: 500 }, true],
    ["the answer gets lost", { path: "/client-api/streams/*/threads", lose: true }, false],
  ])("a new chat is made once, though %s", async (_name, rule, isToldOf) => {
    const streamId = place("news-1").stream_id ?? "";
    const create = () => shown.onCreateAndAddRelation(streamId, "Смежный чат");
    await control("POST", "/rules", { method: "POST", times: 1, ...rule });
    expect(await told(create())).toBe(isToldOf ? "Чат создан, но связать его не удалось" : null);
    if (isToldOf) await create();
    await vi.waitFor(() => expect(titles()).toContain("Смежный чат"));
    const { threads } = (await getStreamThreadsForTeam(TEAM, streamId)).data;
    expect(threads.filter(({ title }) => title === "Смежный чат")).toHaveLength(1);
  });

  test.each([
    ["one that is gone already stays removed", 404, "RELATION_NOT_FOUND", false],
    ["one that could not be removed comes back", 503, "SERVICE_UNAVAILABLE", true],
  ])("%s", async (_name, status, error_code, comesBack) => {
    const news = place("news-1");
    await shown.onAddRelation(news.id, news.stream_id);
    await vi.waitFor(() => expect(shown.list?.some(({ id }) => id === news.id)).toBe(true));
    const rule = { method: "DELETE", path: "/client-api/relations/*", status, error_code };
    await control("POST", "/rules", rule);
    const removal = shown.onRemoveRelation(news.id);
    if (comesBack) expect(await told(removal)).toBe("Связи временно недоступны — повторите позже.");
    else await removal;
    await vi.waitFor(() => expect(shown.list?.some(({ id }) => id === news.id)).toBe(comesBack));
  });
});

test("a change that can't be loaded says what to do", async () => {
  const { onRemoveRelation } = laterChanges(async () => {
    throw new TypeError("Failed to fetch dynamically imported module");
  });
  expect(await told(onRemoveRelation("1"))).toBe("Проверьте соединение и попробуйте ещё раз");
});
