import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { patchTeamMember } from "@/entities/team-overview/api";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { useViewerStore } from "@/entities/users/viewerStore";
import { serveTests } from "@/shared/lib/testService";
import { drawUntil } from "@/shared/ui/showOnTestPage";
import { addThreadToStream, removeThreadFromStream } from "../threads/api";
import { isOverviewStreamOwner, type StreamAccess, useStreamAccess } from "./access";
import {
  createStream,
  deleteStream,
  getStream,
  getStreamThreadsForTeam,
  listStreams,
  removeStreamMember,
  setStreamNotificationType,
  updateStream,
  updateStreamAvatar,
} from "./api";
import {
  setKanbanNoStatusColumnVisible,
  useKanbanNoStatusColumnVisible,
  useStreamBoardView,
} from "./boardPreferences";
import { boardThreadsCache } from "./boardThreadsCache";
import { streamCache } from "./cache";
import { useSystemStreamNotifications, useTeamStreamsQuery } from "./chatLists";
import { usePinnedThreadsByStream } from "./pinned";
import { selectStreamRoster, useAdministeredStreamIds, useStreamCustomFields } from "./queries";
import { collectThreads, nextThreadsPageParam, threadsPageRequest } from "./threadPages";

const TEAM = "default";

const { control, place, ...service } = serveTests();
const idOf = (key: string) => place(key).id;
let client: QueryClient;
let root: Root;
let overviewLoads = 0;

async function signIn(user: string): Promise<void> {
  await service.signIn(user);
  useViewerStore.getState().reset();
  await useViewerStore.getState().init();
}

beforeEach(async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const { fetch } = globalThis;
  vi.stubGlobal("fetch", (path: string, request?: RequestInit) => {
    if (path === "/client-api/") overviewLoads++;
    return fetch(path, request);
  });
  client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  root = createRoot(document.createElement("div"));
  await signIn("owner");
});
afterEach(() => {
  act(() => root.unmount());
  client.clear();
  useViewerStore.getState().reset();
});

function Probe({ useValue }: { useValue: () => void }) {
  useValue();
  return null;
}

/** What the hook gave each time the screen was drawn. */
async function watch<Value>(useValue: () => Value): Promise<Value[]> {
  const seen: Value[] = [];
  await act(async () =>
    root.render(
      <QueryClientProvider client={client}>
        <Probe key={Math.random()} useValue={() => void seen.push(useValue())} />
      </QueryClientProvider>,
    ),
  );
  return seen;
}

const settled = (seen: StreamAccess[]) => drawUntil(() => expect(seen.at(-1)?.isAccessLoading).toBe(false));

test("a stream is read, changed and paged to its end as the service keeps it", async () => {
  const id = await createStream(TEAM, {
    title: "Пекарня",
    name: "Пекарня",
    users: [],
    statuses: [{ name: "Новые" }],
  });
  const changed = await updateStream(TEAM, id, { description: "Хлеб и булки" });
  expect(await getStream(TEAM, id)).toEqual(changed);
  expect(changed).toMatchObject({
    title: "Пекарня",
    admins: [{ type: "OWNER" }],
    statuses: [{ name: "Новые" }],
  });
  expect(selectStreamRoster(changed).users).toEqual([
    { id: useViewerStore.getState().viewer?.uuid, name: "Анна" },
  ]);
  const { items } = await listStreams(TEAM, { limit: 100 });
  expect(items.some((stream) => stream.id === id)).toBe(true);

  const found = new Set<string>();
  let total = 0;
  for (let param: unknown = 0; param !== undefined; ) {
    const request = { limit: 70, ...threadsPageRequest(param) };
    const page = await getStreamThreadsForTeam(TEAM, idOf("support"), request);
    for (const thread of page.data.threads) found.add(thread.id);
    total = page.data.totalCount;
    param = nextThreadsPageParam(page);
  }
  expect(found.size).toBe(total);
  const fetchPage = (request: object) => getStreamThreadsForTeam(TEAM, idOf("support"), request);
  const { threads } = await collectThreads(fetchPage, 130);
  expect(new Set(threads.map((thread) => thread.id)).size).toBe(130);
});

test("a chat stands in a second stream until it is taken out, and people until they are let go", async () => {
  const people = [{ id: idOf("member") }];
  const id = await createStream(TEAM, { title: "Ярмарка", name: "Ярмарка", users: people, statuses: [] });
  const { data } = await getStreamThreadsForTeam(TEAM, idOf("dev"), { limit: 1 });
  const [thread] = data.threads;
  const place = { streamId: idOf("dev") };
  const chats = async () => (await getStreamThreadsForTeam(TEAM, id)).data.threads.map((chat) => chat.id);
  expect(await addThreadToStream(TEAM, thread?.id ?? "", { streamId: id }, place)).toHaveLength(2);
  expect(await chats()).toEqual([thread?.id]);
  await removeThreadFromStream(TEAM, thread?.id ?? "", id, place);
  expect(await chats()).toEqual([]);

  expect(await setStreamNotificationType(TEAM, id, "MENTIONS")).toEqual({ type: "MENTIONS" });
  expect(selectStreamRoster(await getStream(TEAM, id)).users).toHaveLength(2);
  await removeStreamMember(TEAM, id, idOf("member"));
  expect(selectStreamRoster(await getStream(TEAM, id)).users).toHaveLength(1);
  await deleteStream(TEAM, id);
  await expect(getStream(TEAM, id)).rejects.toMatchObject({ status: 404 });
});

test("a picture is sent as a file, and taken away by name", async () => {
  vi.stubGlobal("XMLHttpRequest", undefined);
  const sent: string[] = [];
  vi.stubGlobal("fetch", async (_url: string, { body }: { body: FormData }) => {
    sent.push(...[...body].map(([name, value]) => `${name}: ${value instanceof File ? value.name : value}`));
    return Response.json({ data: { avatar_url: sent.length === 1 ? "/a.svg" : null } });
  });
  const file = new File(["<svg/>"], "a.svg", { type: "image/svg+xml" });
  expect(await updateStreamAvatar(TEAM, "5", { file })).toEqual({ avatarUrl: "/a.svg" });
  expect(await updateStreamAvatar(TEAM, "5", { remove: true })).toEqual({ avatarUrl: null });
  expect(sent).toEqual(["avatar: a.svg", "remove_avatar: true"]);
});

test("each board is shown as it was left", async () => {
  const seen = await watch(() => ({
    board: useStreamBoardView(TEAM, idOf("dev")),
    other: useStreamBoardView(TEAM, idOf("empty")),
    hasUnsorted: useKanbanNoStatusColumnVisible(TEAM, idOf("dev")),
  }));
  expect(seen.at(-1)).toMatchObject({ board: { view: "table" }, hasUnsorted: true });
  act(() => {
    seen.at(-1)?.board.setView("kanban");
    setKanbanNoStatusColumnVisible(TEAM, idOf("dev"), false);
  });
  expect(seen.at(-1)).toMatchObject({
    board: { view: "kanban" },
    other: { view: "table" },
    hasUnsorted: false,
  });
  act(() => setKanbanNoStatusColumnVisible(TEAM, idOf("dev"), true));
  expect(seen.at(-1)?.hasUnsorted).toBe(true);
});

test("somebody with a link to a stream made a moment ago is let in, and a stranger is refused after one look", async () => {
  await signIn("member");
  const seen = await watch(() => useStreamAccess(TEAM, idOf("dev")));
  await settled(seen);
  expect(seen.at(-1)).toMatchObject({ canViewStream: true, canEditStatus: true, canEditSettings: false });

  const memberId = useViewerStore.getState().viewer?.uuid;
  const stream = { title: "Новая", name: "Новая", users: [{ id: memberId }] };
  const fresh = (await control("POST", "/as/owner/client-api/streams", stream)) as { id: string };

  overviewLoads = 0;
  const invited = await watch(() => useStreamAccess(TEAM, fresh.id));
  await settled(invited);
  expect(invited.filter((access) => !access.isAccessLoading && !access.canViewStream)).toEqual([]);
  expect(overviewLoads).toBe(1);

  overviewLoads = 0;
  const stranger = await watch(() => useStreamAccess(TEAM, "1c4a1d3e-0000-4000-8000-000000000000"));
  await settled(stranger);
  await act(() => new Promise((done) => setTimeout(done, 50)));
  expect(stranger.at(-1)).toMatchObject({ canViewStream: false, isAccessLoading: false });
  expect(overviewLoads).toBe(1);
});

test("whoever is made an admin of the workspace may change its streams", async () => {
  await patchTeamMember(TEAM, idOf("member"), { type: "ADMIN" });
  await signIn("member");
  const seen = await watch(() => useStreamAccess(TEAM, idOf("dev")));
  await settled(seen);
  expect(seen.at(-1)).toMatchObject({ canEditSettings: true });
});

test("pinned chats are found by stream, and the owner may change every stream but the workspace's own", async () => {
  const ids = [idOf("dev"), idOf("empty")];
  const seen = await watch(() => ({
    pinned: usePinnedThreadsByStream(TEAM, ids),
    administered: useAdministeredStreamIds(TEAM),
    own: useSystemStreamNotifications(TEAM),
    fields: useStreamCustomFields(TEAM, idOf("dev")),
  }));
  await drawUntil(() => {
    const { pinned, administered, fields } = seen.at(-1) ?? {};
    expect(pinned?.size && administered?.size && fields?.length).toBeTruthy();
  });
  expect(seen.at(-1)?.own).toMatchObject({ streamId: idOf("news"), isLoading: false });
  expect(seen.at(-1)?.pinned.get(idOf("dev"))).toHaveLength(3);
  expect(seen.at(-1)?.administered.has(idOf("design"))).toBe(true);
  expect(seen.at(-1)?.administered.has(idOf("news"))).toBe(false);
});

test("a new name reaches the stream and the workspace's list; an address that may not be shown clears the picture", async () => {
  const key = { teamId: TEAM, streamId: idOf("dev") };
  client.setQueryData(streamCache.keys.single(key), await getStream(TEAM, key.streamId));
  await watch(() => useStreamAccess(TEAM, key.streamId));
  await drawUntil(() => expect(client.getQueryData(teamOverviewCache.keys.snapshot(key))).toBeDefined());

  const payload = { title: "Кухня", avatar_url: "javascript:alert(1)", __delivery_seq: 4 };
  expect(streamCache.applyStreamUpdatedPayload(client, key, payload)).toBe(true);
  expect(client.getQueryData(streamCache.keys.single(key))).toMatchObject({
    title: "Кухня",
    avatarUrl: null,
  });
  expect(teamOverviewCache.readStreamTitle(client, key, key.streamId)).toBe("Кухня");
  expect(streamCache.applyStreamUpdatedPayload(client, key, { stream_id: key.streamId })).toBe(false);
});

test("what is told of a stream's fields and place reaches those who show them", async () => {
  const key = { teamId: TEAM, streamId: idOf("dev") };
  const seen = await watch(() => ({
    fields: useStreamCustomFields(TEAM, key.streamId),
    list: useTeamStreamsQuery(TEAM).data,
  }));
  const now = () => seen.at(-1);
  await drawUntil(() => expect(now()?.fields.length && now()?.list).toBeTruthy());

  await updateStream(TEAM, key.streamId, { custom_fields: [{ name: "Бюджет", type: "TEXT" }] });
  streamCache.refetchStreamSoon(client, key);
  await drawUntil(() => expect(now()?.fields.map(({ name }) => name)).toContain("Бюджет"));

  const before = streamCache.snapshotList(client, TEAM) ?? [];
  expect(isOverviewStreamOwner(before.find(({ id }) => id === key.streamId))).toBe(true);
  const lastId = now()?.list?.at(-1)?.id;
  streamCache.applyListUpdate(client, TEAM, (list) =>
    list.map((row) => (row.id === lastId ? { ...row, position: -1 } : row)),
  );
  await drawUntil(() => expect(now()?.list?.[0]?.id).toBe(lastId));
  streamCache.applyListUpdate(client, TEAM, () => before);
  await drawUntil(() => expect(now()?.list?.at(-1)?.id).toBe(lastId));
});

test("a stream is asked for again with its lists and the overview, and no other stream is", async () => {
  const key = { teamId: "other", streamId: "5" };
  const keys = [
    streamCache.keys.single(key),
    boardThreadsCache.keys.list({ ...key, view: "kanban" }),
    streamCache.keys.deckTop(key),
    teamOverviewCache.keys.snapshot(key),
    boardThreadsCache.keys.list({ ...key, streamId: "6", view: "kanban" }),
  ];
  for (const queryKey of keys) client.setQueryData(queryKey, {});
  streamCache.refetchStreamWithDependentsSoon(client, key);
  await expect
    .poll(() => keys.map((queryKey) => client.getQueryState(queryKey)?.isInvalidated))
    .toEqual([true, true, true, true, false]);
});
