import { QueryClient, QueryClientProvider, useQuery } from "@tanstack/react-query";
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { showOnTestPage } from "../../ui/showOnTestPage";
import { freshFor } from "../query/queryKinds";
import { pageLifecycle } from "./pageLifecycle";
import { usePageLifecycleRecovery } from "./usePageLifecycleRecovery";

let asked: string[] = [];

function Shown({ kind, mayChange = true }: { kind: string; mayChange?: boolean }) {
  useQuery({ queryKey: [kind], queryFn: () => asked.push(kind), refetchOnWindowFocus: mayChange });
  return null;
}

function Page() {
  usePageLifecycleRecovery({ forceReconnectSockets() {} });
  return ["thread", "replied-message"].map((kind) => <Shown key={kind} kind={kind} />);
}

test("after five minutes of sleep only what is outdated by then is asked for anew", async () => {
  vi.useFakeTimers();
  pageLifecycle.start();
  onTestFinished(() => {
    pageLifecycle.stop();
    vi.useRealTimers();
  });
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { staleTime: freshFor } } })}>
      <Page />
      <Shown kind="search" mayChange={false} />
    </QueryClientProvider>,
  );
  expect(asked.toSorted()).toEqual(["replied-message", "search", "thread"]);

  asked = [];
  vi.setSystemTime(Date.now() + 5 * 60_000);
  await act(() => vi.advanceTimersByTimeAsync(15_000));
  expect(asked).toEqual(["thread"]);
});
