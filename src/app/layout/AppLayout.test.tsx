import { QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { setCurrentContour } from "@/shared/config/contours";
import { queryClient } from "@/shared/lib/query/queryClient";
import { invalidateTeamToken } from "@/shared/lib/session/teamTokens";
import { accessTokenFor, holdTime, passTime } from "@/shared/lib/session/testTabs";
import { clearAccessToken, writeAccessToken } from "@/shared/lib/storage/accessToken";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { AppLayout } from "./AppLayout";
// Here already: files load in real time, while the test holds the clock.
import "@/widgets/rail/TeamSidebar";

class SilentSocket extends EventTarget {
  readyState = 0;
  send() {}
  close() {}
}

test("a start that the service doesn't answer goes on by itself", async () => {
  holdTime();
  setCurrentContour("legacy");
  const { access, access_expires_at } = accessTokenFor("u1");
  writeAccessToken(access, access_expires_at);
  onTestFinished(() => {
    vi.useRealTimers();
    queryClient.clear();
    useViewerStore.getState().reset();
    useTeamsStore.getState().reset();
    invalidateTeamToken();
    clearAccessToken();
    setCurrentContour(null);
  });

  const answers: Record<string, object> = {};
  const asked: number[] = [];
  const begun = Date.now();
  vi.stubGlobal("WebSocket", SilentSocket);
  vi.stubGlobal("fetch", async (url: string) => {
    const { pathname } = new URL(url, location.href);
    if (pathname === "/auth-api/user") asked.push(Math.round((Date.now() - begun) / 1000));
    const data = answers[pathname];
    if (!data) throw new TypeError("Failed to fetch");
    return Response.json({ data });
  });

  const router = createMemoryRouter(
    [{ Component: AppLayout, children: [{ path: "/me/profile", element: "Профиль Анны" }] }],
    { initialEntries: ["/me/profile"] },
  );
  const { host } = await showOnTestPage(
    <QueryClientProvider client={queryClient}>
      <RouterProvider router={router} />
    </QueryClientProvider>,
  );
  const pass = (seconds: number) => act(() => passTime(seconds * 1000));

  await pass(8);
  expect(host.textContent).toContain("Сервер недоступен");
  await pass(130);
  // Three attempts of the start, then ever more seldom.
  expect(asked).toEqual([0, 2, 7, 10, 30, 70, 130]);

  const teams = [
    { id: "t1", name: "Пекарня" },
    { id: "t2", name: "Кофейня" },
  ];
  answers["/auth-api/user"] = { id: "u1", name: "Анна" };
  answers["/auth-api/teams"] = { teams };
  await act(async () => window.dispatchEvent(new Event("focus")));
  await pass(40);
  expect(host.querySelector('nav a[aria-current="page"]')?.getAttribute("aria-label")).toBe("Профиль");
  expect([...host.querySelectorAll("nav button")].map((button) => button.getAttribute("aria-label"))).toEqual(
    expect.arrayContaining(["Пекарня", "Кофейня"]),
  );

  // Each workspace has a token of its own, which may be refused for another reason.
  expect(host.textContent).toContain("Не удалось подключиться к команде");
  answers["/auth-api/teams/tokens"] = { tokens: [{ team_id: "t1", token: "one" }] };
  await act(async () => host.querySelector<HTMLElement>('[role="alert"] button')?.click());
  await pass(5);
  expect(host.querySelector("main")?.textContent).toBe("Профиль Анны");
});
