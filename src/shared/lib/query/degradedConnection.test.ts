import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { afterEach, expect, test, vi } from "vitest";
import { ApiError } from "../http/ApiError";
import { EXTERNAL_SOURCE_META, isConnectionDegraded, trackDegradedConnection } from "./degradedConnection";

let stop: () => void;
afterEach(() => stop());

test("two screens that fail at once mean trouble, until one of them gets through", async () => {
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  stop = trackDegradedConnection(client.getQueryCache());
  let status = 503;
  const show = async (key: string, meta?: Record<string, unknown>) => {
    const queryFn = async () => {
      if (status !== 200) throw new ApiError({ status, url: "", body: null });
      return key;
    };
    const observer = new QueryObserver(client, { queryKey: [key], queryFn, meta });
    const leave = observer.subscribe(() => {});
    await vi.waitFor(() => expect(observer.getCurrentResult().isFetching).toBe(false));
    return { observer, leave };
  };
  const first = await show("chats");
  await show("an installed app", EXTERNAL_SOURCE_META);
  await show("attachment");
  status = 404;
  await show("a chat that is gone");
  expect(isConnectionDegraded()).toBe(false);
  status = 503;
  const second = await show("streams");
  expect(isConnectionDegraded()).toBe(true);
  second.leave();
  expect(isConnectionDegraded()).toBe(false);

  await show("people");
  expect(isConnectionDegraded()).toBe(true);
  status = 200;
  await first.observer.refetch();
  expect(isConnectionDegraded()).toBe(false);
});
