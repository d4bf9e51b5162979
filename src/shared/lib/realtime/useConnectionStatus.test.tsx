import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { appToast } from "../toast";
import { resyncActivity } from "./resyncActivity";
import type { ClientState, SocketPublicApi } from "./socketApi";
import { useConnectionStatus } from "./useConnectionStatus";

let root: ReturnType<typeof createRoot>;
let status: string;
let state: ClientState = "open";
let announce: (state: ClientState) => void;

const socket: SocketPublicApi = {
  subscribe: () => () => {},
  subscribeToAllEvents: () => () => {},
  getState: () => state,
  onStateChange(listener) {
    announce = listener;
    return () => {};
  },
  pushEvent: async (topic, event) => ({ topic, event, status: "not_ready" }),
};

function Banner() {
  status = useConnectionStatus(socket);
  return null;
}

beforeEach(async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  vi.useFakeTimers();
  vi.spyOn(appToast, "success").mockReturnValue();
  root = createRoot(document.createElement("div"));
  await act(async () =>
    root.render(
      <QueryClientProvider client={new QueryClient()}>
        <Banner />
      </QueryClientProvider>,
    ),
  );
});
afterEach(() => {
  act(() => root.unmount());
  vi.useRealTimers();
});

async function lineIs(next: ClientState, forMs = 0): Promise<string> {
  await act(async () => {
    state = next;
    announce(next);
    await vi.advanceTimersByTimeAsync(forMs);
  });
  return status;
}

test("a short break stays unseen; a long one is told, and its end once all is loaded", async () => {
  expect(await lineIs("connecting", 4900)).toBe("online");
  expect(await lineIs("open", 10_000)).toBe("online");
  expect(await lineIs("connecting", 5100)).toBe("weak");

  const finishLoading = await startLoading();
  expect(await lineIs("open", 1000)).toBe("online_syncing");
  expect(appToast.success).not.toHaveBeenCalled();
  await finishLoading();
  expect(status).toBe("online");
  expect(appToast.success).toHaveBeenCalledTimes(1);
});

test("a line that is closed as soon as it opens is weak until it holds", async () => {
  for (let i = 0; i < 4; i++) {
    await lineIs("connecting", 1500);
    await lineIs("open", 50);
  }
  expect(status).toBe("weak");
  expect(appToast.success).not.toHaveBeenCalled();
  expect(await lineIs("open", 1000)).toBe("online");
  expect(appToast.success).toHaveBeenCalledOnce();
});

test("loading that ends during a short break leaves no notice behind", async () => {
  const finishLoading = await startLoading();
  expect(await lineIs("connecting")).toBe("online_syncing");
  await finishLoading();
  expect(await lineIs("open")).toBe("online");
});

test("the line is not called back while the browser has no network", async () => {
  const onLine = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  act(() => void window.dispatchEvent(new Event("offline")));
  await lineIs("connecting", 5100);
  expect(await lineIs("open", 1000)).toBe("offline");
  expect(appToast.success).not.toHaveBeenCalled();
  onLine.mockRestore();
  act(() => void window.dispatchEvent(new Event("online")));
  expect(appToast.success).toHaveBeenCalledOnce();
});

/** Begins a reload; the result ends it. */
async function startLoading() {
  let end = () => {};
  const loading = new Promise<void>((resolve) => {
    end = resolve;
  });
  await act(async () => void resyncActivity.run(() => loading));
  return () => act(async () => end());
}
