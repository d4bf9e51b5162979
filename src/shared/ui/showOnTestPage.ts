import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { onTestFinished, vi } from "vitest";

/** Shows an element on the page until the test ends; `show` gives it new properties. */
export async function showOnTestPage(element: ReactNode) {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const host = document.body.appendChild(document.createElement("div"));
  const root = createRoot(host);
  onTestFinished(async () => {
    await act(async () => root.unmount());
    host.remove();
  });
  const show = (next: ReactNode) => act(async () => root.render(next));
  await show(element);
  return { host, show };
}

/** Timers and answers change the page only inside of `act`, and it is drawn when that ends. */
export const drawUntil = (check: () => unknown) =>
  vi.waitFor(
    async () => {
      await act(() => new Promise((next) => setTimeout(next, 20)));
      await check();
    },
    { interval: 0 },
  );
