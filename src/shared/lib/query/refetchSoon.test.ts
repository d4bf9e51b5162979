import { InfiniteQueryObserver, QueryClient, QueryObserver } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cancelRefetches, NO_HURRY, refetchAfterJoin, refetchSoon } from "./refetchSoon";

let client: QueryClient;
let invalidate: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  vi.useFakeTimers();
  client = new QueryClient();
  invalidate = vi.spyOn(client, "invalidateQueries");
});

afterEach(() => {
  cancelRefetches();
  vi.useRealTimers();
});

const after = async (ms: number) => {
  await vi.advanceTimersByTimeAsync(ms);
  return invalidate.mock.calls.length;
};

test("a burst of news costs one refetch, and the next one waits its turn", async () => {
  for (const thread of [
    { a: 1, b: 2 },
    { b: 2, a: 1 },
  ])
    refetchSoon(client, ["threads", thread]);
  expect(await after(200)).toBe(1);
  refetchSoon(client, ["threads", { a: 1, b: 2 }]);
  expect(await after(1900)).toBe(1);
  expect(await after(100)).toBe(2);
});

test("who is in more of a hurry brings the refetch forward for all", async () => {
  refetchSoon(client, ["x"], NO_HURRY);
  const joined = refetchAfterJoin(client, ["x"]);
  expect(await after(1100)).toBe(0);
  refetchSoon(client, ["x"], NO_HURRY);
  expect(await after(100)).toBe(1);
  await joined;
  expect(await after(5000)).toBe(1);
});

test("a clock that is set back holds up no refetch", async () => {
  refetchSoon(client, ["threads"]);
  await after(200);
  vi.setSystemTime(Date.now() - 3_600_000);
  refetchSoon(client, ["threads"]);
  expect(await after(2000)).toBe(2);
});

test("an answer that is on its way is waited for, unless it hangs", async () => {
  const ask = (queryKey: string[], ms: number) =>
    void client.fetchQuery({ queryKey, queryFn: () => new Promise((done) => setTimeout(done, ms, 1)) });
  ask(["quick"], 1000);
  refetchSoon(client, ["quick"]);
  expect(await after(900)).toBe(0);
  expect(await after(400)).toBe(1);
  client.setQueryData(["hanging"], 0);
  ask(["hanging"], 60_000);
  refetchSoon(client, ["hanging"]);
  expect(await after(3000)).toBe(1);
  expect(await after(600)).toBe(2);
});

test.each([1000, 3000])(
  "on a slow line a list becomes current though news come every %i ms",
  async (pause) => {
    const list = new QueryObserver(client, {
      queryKey: ["list"],
      initialData: "old",
      staleTime: 60_000,
      queryFn: ({ signal }) =>
        new Promise((done, fail) => {
          setTimeout(done, 9000, "new");
          signal.onabort = fail;
        }),
    });
    const hide = list.subscribe(() => {});
    for (let passed = 0; passed < 25_000; passed += pause) {
      refetchSoon(client, ["list"]);
      await after(pause);
    }
    expect(client.getQueryData(["list"])).toBe("new");
    hide();
  },
);

test("what changes while it is being loaded for the first time is asked for once more, however long that takes", async () => {
  let name = "old";
  const queryFn = async () => {
    const answer = name;
    await new Promise((done) => setTimeout(done, 9000));
    return answer;
  };
  const hide = new QueryObserver(client, { queryKey: ["x"], queryFn }).subscribe(() => {});
  name = "new";
  refetchSoon(client, ["x"]);
  await after(20_000);
  expect(client.getQueryData(["x"])).toBe("new");
  hide();
});

test("an earlier page arrives, however long it takes", async () => {
  const list = new InfiniteQueryObserver(client, {
    queryKey: ["list"],
    initialData: { pages: ["new"], pageParams: [0] },
    initialPageParam: 0,
    staleTime: 60_000,
    getNextPageParam: () => 1,
    queryFn: ({ pageParam }) =>
      new Promise<string>((done) => setTimeout(done, 10_000, pageParam ? "old" : "newer")),
  });
  const hide = list.subscribe(() => {});
  void list.fetchNextPage();
  refetchSoon(client, ["list"]);
  await after(10_000);
  expect(client.getQueryData(["list"])).toMatchObject({ pages: ["new", "old"] });
  await after(30_000);
  expect(client.getQueryData(["list"])).toMatchObject({ pages: ["newer", "old"] });
  hide();
});

test("nobody waits for a refetch that is cancelled", async () => {
  const dropped = refetchAfterJoin(client, ["x"]);
  cancelRefetches(["y"]);
  cancelRefetches(["x"]);
  await dropped;
  expect(await after(5000)).toBe(0);
});
