import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { expect, test, vi } from "vitest";
import { showOnTestPage } from "../../ui/showOnTestPage";
import { useAbortableMutation } from "./useAbortableMutation";

const signals: AbortSignal[] = [];
const [onError, onSettled] = [vi.fn(), vi.fn()];

function PinButton() {
  const { mutate } = useAbortableMutation({
    mutationFn: (_, signal) => {
      signals.push(signal);
      return new Promise((_, reject) => signal.addEventListener("abort", () => reject(signal.reason)));
    },
    onError,
    onSettled,
  });
  return <button type="button" onClick={() => mutate()} />;
}

test("of three quick switches only the last request lives, and the cancelled ones are no failures", async () => {
  const { host } = await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <PinButton />
    </QueryClientProvider>,
  );

  for (const ended of [0, 1, 2]) {
    await act(async () => host.querySelector("button")?.click());
    await act(() => vi.waitFor(() => expect(onSettled).toHaveBeenCalledTimes(ended)));
  }
  expect(signals.map(({ aborted }) => aborted)).toEqual([true, true, false]);
  expect(onError).not.toHaveBeenCalled();
});
