import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import { setQueryDataKeepingUpdatedAt } from "./cacheAccess";

test("a patch makes old data neither fresh nor forget that a refetch is due", async () => {
  const client = new QueryClient();
  client.setQueryData(["x"], 1, { updatedAt: 5 });
  await client.invalidateQueries({ queryKey: ["x"] });
  setQueryDataKeepingUpdatedAt<number>(client, ["x"], () => 2, { preserveUpdatedAt: true });
  expect(client.getQueryState(["x"])).toMatchObject({ data: 2, dataUpdatedAt: 5, isInvalidated: true });
});

test("what was told while an older answer was on its way is asked for once more", async () => {
  vi.useFakeTimers();
  const client = new QueryClient();
  client.setQueryData(["y"], "old");
  const answers = ["old", "new"];
  const queryFn = async () => {
    await new Promise((done) => setTimeout(done, 100));
    return answers.shift();
  };
  const stop = new QueryObserver(client, { queryKey: ["y"], queryFn }).subscribe(() => {});
  setQueryDataKeepingUpdatedAt<string>(client, ["y"], () => "new", { preserveUpdatedAt: true });
  await vi.advanceTimersByTimeAsync(100);
  expect(client.getQueryData(["y"])).toBe("old");
  await vi.advanceTimersByTimeAsync(5000);
  expect(client.getQueryData(["y"])).toBe("new");
  stop();
  vi.useRealTimers();
});
