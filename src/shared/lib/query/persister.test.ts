// @vitest-environment jsdom
import { dehydrate, hydrate, QueryClient } from "@tanstack/react-query";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { accessTokenFor } from "../session/testTabs";
import { writeAccessToken } from "../storage/accessToken";
import { getPersistedQueryData, purgePersistedQueries, queryCachePersister } from "./persister";
import { queryClient } from "./queryClient";

afterEach(() => {
  vi.useRealTimers();
});

/** Writes the cache as the end of a page does. Whoever reads it afterwards waits for the write. */
async function leave(client: QueryClient): Promise<void> {
  await queryCachePersister.persistClient({ buster: "b", timestamp: 0, clientState: dehydrate(client) });
  window.dispatchEvent(new Event("pagehide"));
}

/** Starts the next page from what this one has written. */
async function reload(client: QueryClient): Promise<QueryClient> {
  await leave(client);
  const next = new QueryClient();
  hydrate(next, (await queryCachePersister.restoreClient())?.clientState ?? {});
  return next;
}

test("a change made a moment ago is there after a reload, and is asked for again", async () => {
  const client = new QueryClient();
  client.setQueryData(["team-folders"], ["Работа", "Почта"], { updatedAt: 5 });
  await reload(client);
  client.setQueryData(["team-folders"], ["Почта", "Работа"], { updatedAt: 5 });
  const next = await reload(client);
  expect(next.getQueryState(["team-folders"])).toMatchObject({
    data: ["Почта", "Работа"],
    isInvalidated: true,
  });
  await purgePersistedQueries();
  expect(await queryCachePersister.restoreClient()).toBeUndefined();
});

test("a change made right before a reload is written however slowly the database opens", async () => {
  const client = new QueryClient();
  client.setQueryData(["team-folders"], ["Работа"]);
  await reload(client);
  const open = vi.spyOn(indexedDB, "open").mockReturnValue(new IDBOpenDBRequest());
  client.setQueryData(["team-folders"], ["Почта"]);
  await leave(client);
  open.mockRestore();
  expect((await queryCachePersister.restoreClient())?.clientState.queries[0]?.state.data).toEqual(["Почта"]);
});

test("the window of an agent leaves the copy to the main one", async () => {
  history.replaceState(null, "", "/agents/5/window");
  onTestFinished(() => history.replaceState(null, "", "/"));
  const client = new QueryClient();
  client.setQueryData(["team-folders"], ["Работа"]);
  await purgePersistedQueries();
  await leave(client);
  expect(await queryCachePersister.restoreClient()).toBeUndefined();
});

test("messages that the page has dropped don't come back from the copy it started with", async () => {
  const queryKey = ["thread-messages", "1"];
  queryClient.setQueryData(queryKey, { pages: [[{ id: "m" }]], pageParams: [null] });
  await reload(queryClient);
  expect(getPersistedQueryData(queryKey)).toBeDefined();
  queryClient.removeQueries({ queryKey });
  expect(getPersistedQueryData(queryKey)).toBeUndefined();
});

test("a chat that was left in the middle of its history doesn't count as empty after a reload", async () => {
  const client = new QueryClient();
  const queryKey = ["thread-messages", "1"];
  client.setQueryData(queryKey, { pages: [[{ id: "old" }]], pageParams: [{ around: "old" }] });
  expect((await reload(client)).getQueryData(queryKey)).toBeUndefined();
});

test("a team of 5,000 chats is there at the next start", async () => {
  const client = new QueryClient();
  const chats = Array.from({ length: 5000 }, (_, id) => ({ id, text: "Привет! ".repeat(200) }));
  client.setQueryData(["team-overview", "t"], { chats });
  expect((await reload(client)).getQueryData(["team-overview", "t"])).toEqual({ chats });
});

test("where a team outgrows the copy the old one goes, and nobody puts it into text again", async () => {
  const client = new QueryClient();
  client.setQueryData(["team-overview", "t"], { chats: [] });
  await leave(client);
  const toJSON = vi.fn(() => "Привет! ".repeat(3_000_000));
  for (const name of ["Каравай", "Каравай и К°"]) {
    client.setQueryData(["team-overview", "t"], { name, chats: { toJSON } });
    await leave(client);
  }
  expect(await queryCachePersister.restoreClient()).toBeUndefined();
  expect(toJSON).toHaveBeenCalledOnce();
  await purgePersistedQueries();
});

test("what a page knows of one account is not kept for another that a second tab has changed to", async () => {
  writeAccessToken(accessTokenFor("anna").access, null);
  await queryCachePersister.restoreClient();
  const client = new QueryClient();
  client.setQueryData(["team-folders"], ["Работа"]);
  writeAccessToken(accessTokenFor("boris").access, null);
  expect((await reload(client)).getQueryData(["team-folders"])).toBeUndefined();
});

test("a database that hangs does not hold up the start", async () => {
  vi.useFakeTimers();
  vi.spyOn(indexedDB, "open").mockReturnValue(new IDBOpenDBRequest());
  const failure = expect(queryCachePersister.restoreClient()).rejects.toThrow("timed out");
  await vi.advanceTimersByTimeAsync(3000);
  await failure;
});
