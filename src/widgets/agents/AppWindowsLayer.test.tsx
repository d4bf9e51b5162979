/*
 * Renders the layer with the real window store and shrinks the browser around a minimised window.
 * Nothing in the test brings the window back: its stored rect must already fit while it is hidden,
 * which works only because the layer keeps the frames of minimised windows mounted.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { MemoryRouter } from "react-router";
import { expect, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import AppWindowsLayer from "./AppWindowsLayer";
import { useAppWindowsStore } from "./appWindowsStore";

test("a minimised window comes back inside of a browser window that has become smaller", async () => {
  vi.stubGlobal("innerWidth", 1440);
  vi.stubGlobal("innerHeight", 900);
  const { openWindow, minimizeWindow } = useAppWindowsStore.getState();
  openWindow({ teamId: "1", kindId: "shifts", agentId: "7", name: "Смены" });
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <MemoryRouter>
        <AppWindowsLayer />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  act(() => minimizeWindow("1:shifts"));
  vi.stubGlobal("innerWidth", 900);
  vi.stubGlobal("innerHeight", 600);
  act(() => void window.dispatchEvent(new Event("resize")));
  // It opened at x 936, y 72 with 480 × 640. On 900 × 600 the width still fits, so x becomes 900 −
  // 480 = 420, while the height is cut to 600 and leaves y at 0.
  expect(useAppWindowsStore.getState().windows[0]?.rect).toEqual({ x: 420, y: 0, width: 480, height: 600 });
});
