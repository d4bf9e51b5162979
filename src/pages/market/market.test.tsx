/*
 * Runs the market page against the test service while the query for installed apps answers with
 * status 500, and checks what the day's menu offers then. The order matters: signing in and
 * loading the teams come first, the failing rule is set before the page is drawn, and the retry
 * button is pressed last.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { expect, test, vi } from "vitest";
import { useTeamsStore } from "@/entities/teams/store";
import { serveTests } from "@/shared/lib/testService";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import MarketPage from "./MarketPage";

const { control, signIn } = serveTests({ apps: true });

test("while it isn't known which apps one has, none is offered to be launched once more", async () => {
  await signIn();
  await useTeamsStore.getState().init(true);
  await control("POST", "/rules", { method: "GET", path: "/client-api/apps/installed", status: 500 });
  // Without this the query client would repeat the failed request several times with growing
  // pauses before it reported the error, and the wait for the retry button could run out.
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  await showOnTestPage(
    <QueryClientProvider client={client}>
      <RouterProvider router={createMemoryRouter([{ path: "*", element: <MarketPage /> }])} />
    </QueryClientProvider>,
  );
  const menu = () => document.querySelector('[aria-label="Меню дня"]')?.textContent;
  const retry = () =>
    [...document.querySelectorAll("button")].find((button) => /Повторить/.test(button.textContent));
  // Both must be there before anything is checked: a menu not drawn yet has no text, and its lack
  // of the launch label would prove nothing.
  await act(() => vi.waitFor(() => expect(retry() && menu()).toBeTruthy()));
  expect(menu()).not.toContain("Запустить");
  await act(async () => retry()?.click());
  await act(() => vi.waitFor(() => expect(menu()).toContain("Открыть")));
});
