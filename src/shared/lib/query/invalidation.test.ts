import { QueryClient } from "@tanstack/react-query";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { cancelThrottledInvalidations, invalidateThrottled } from "./throttledInvalidation";
import { cancelWindowedInvalidations, invalidateWindowed } from "./windowedInvalidation";

let client: QueryClient;
let invalidate: ReturnType<typeof vi.spyOn>;

beforeEach(() => {
  vi.useFakeTimers();
  client = new QueryClient();
  invalidate = vi.spyOn(client, "invalidateQueries");
});

afterEach(() => {
  cancelThrottledInvalidations();
  cancelWindowedInvalidations();
  vi.useRealTimers();
});

test("a burst of events costs one refetch, and the next one waits its turn", () => {
  for (let n = 0; n < 10; n++)
    invalidateThrottled(client, ["threads", { a: 1, b: n && 2 }], { signature: "s" });
  vi.advanceTimersByTime(200);
  expect(invalidate).toHaveBeenCalledTimes(1);
  invalidateThrottled(client, ["threads"], { signature: "s" });
  vi.advanceTimersByTime(1900);
  expect(invalidate).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(100);
  expect(invalidate).toHaveBeenCalledTimes(2);
});

test("a clock that is set back holds up no refetch", () => {
  invalidateThrottled(client, ["threads"]);
  vi.advanceTimersByTime(200);
  vi.setSystemTime(Date.now() - 3_600_000);
  invalidateThrottled(client, ["threads"]);
  vi.advanceTimersByTime(2000);
  expect(invalidate).toHaveBeenCalledTimes(2);
});

test("nothing is asked again while the answer is on its way", async () => {
  void client.fetchQuery({
    queryKey: ["x"],
    queryFn: () => new Promise((done) => setTimeout(done, 1000, 1)),
  });
  invalidateThrottled(client, ["x"]);
  await vi.advanceTimersByTimeAsync(900);
  expect(invalidate).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(400);
  expect(invalidate).toHaveBeenCalledTimes(1);
});

test("those who wait for a window are released after the refetch, and also when it is dropped", async () => {
  const both = [invalidateWindowed(client, ["x"]), invalidateWindowed(client, ["x"])];
  await vi.advanceTimersByTimeAsync(1200);
  await Promise.all(both);
  expect(invalidate).toHaveBeenCalledTimes(1);
  const dropped = invalidateWindowed(client, ["x"]);
  cancelWindowedInvalidations();
  await dropped;
  expect(invalidate).toHaveBeenCalledTimes(1);
});
