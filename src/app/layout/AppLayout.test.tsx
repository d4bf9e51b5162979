import { onlineManager, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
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

/** What the service answers, by its path. It says nothing to anything else. */
let answers: Record<string, object>;
let asked: number[];

const TEAMS = [
  { id: "t1", name: "Пекарня" },
  { id: "t2", name: "Кофейня" },
];
const EVERYTHING = {
  "/auth-api/user": { id: "u1", name: "Анна" },
  "/auth-api/teams": { teams: TEAMS },
  "/auth-api/teams/tokens": { tokens: [{ team_id: "t1", token: "one" }] },
};

beforeEach(() => {
  holdTime();
  setCurrentContour("legacy");
  const { access, access_expires_at } = accessTokenFor("u1");
  writeAccessToken(access, access_expires_at);
  answers = {};
  asked = [];
  // After the pages of the test are gone.
  onTestFinished(() => {
    vi.useRealTimers();
    forgetPage();
    invalidateTeamToken();
    clearAccessToken();
    setCurrentContour(null);
  });
  const begun = Date.now();
  vi.stubGlobal("WebSocket", SilentSocket);
  vi.stubGlobal("fetch", async (url: string) => {
    const { pathname } = new URL(url, location.href);
    if (pathname === "/auth-api/user") asked.push(Math.round((Date.now() - begun) / 1000));
    const data = answers[pathname];
    if (!data) throw new TypeError("Failed to fetch");
    return Response.json({ data });
  });
});

const forgetPage = () => {
  queryClient.clear();
  useViewerStore.getState().reset();
  useTeamsStore.getState().reset();
};

const pass = (seconds: number) => act(() => passTime(seconds * 1000));

async function openClient() {
  const router = createMemoryRouter(
    [{ Component: AppLayout, children: [{ path: "/me/profile", element: "Профиль Анны" }] }],
    { initialEntries: ["/me/profile"] },
  );
  const { host, show } = await showOnTestPage(
    <QueryClientProvider client={queryClient}>
      <RouterProvider router={router} />
    </QueryClientProvider>,
  );
  return { host, close: () => show(null) };
}

const workspacesOn = (host: HTMLElement) =>
  [...host.querySelectorAll("nav button")].map((button) => button.getAttribute("aria-label"));

test("a start that the service doesn't answer goes on by itself", async () => {
  const { host } = await openClient();
  await pass(8);
  expect(host.textContent).toContain("Сервер недоступен");
  await pass(130);
  // Three attempts of the start, then ever more seldom.
  expect(asked).toEqual([0, 2, 7, 10, 30, 70, 130]);

  answers = { ...EVERYTHING, "/auth-api/teams/tokens": { tokens: [{ team_id: "t2", token: "two" }] } };
  await act(async () => window.dispatchEvent(new Event("focus")));
  await pass(40);
  expect(host.querySelector('nav a[aria-current="page"]')?.getAttribute("aria-label")).toBe("Профиль");
  expect(workspacesOn(host)).toEqual(expect.arrayContaining(["Пекарня", "Кофейня"]));

  // Each workspace has a token of its own, which may be refused for another reason.
  expect(host.textContent).toContain("Не удалось подключиться к команде");
  answers = EVERYTHING;
  await act(async () => host.querySelector<HTMLElement>('[role="alert"] button')?.click());
  await pass(5);
  expect(host.querySelector("main")?.textContent).toBe("Профиль Анны");
});

test.each([true, false])(
  "a start without an answer shows what the last one knew (online: %s)",
  async (isOnline) => {
    answers = EVERYTHING;
    const lastStart = await openClient();
    await pass(5);
    expect(lastStart.host.querySelector("main")?.textContent).toBe("Профиль Анны");
    await lastStart.close();
    forgetPage();

    answers = {};
    vi.spyOn(navigator, "onLine", "get").mockReturnValue(isOnline);
    onlineManager.setOnline(isOnline);
    onTestFinished(() => onlineManager.setOnline(true));
    const { host } = await openClient();
    await pass(1);
    expect(host.querySelector("main")?.textContent).toBe("Профиль Анны");
    expect(workspacesOn(host)).toEqual(expect.arrayContaining(["Пекарня", "Кофейня"]));

    vi.spyOn(navigator, "onLine", "get").mockReturnValue(true);
    answers = { ...EVERYTHING, "/auth-api/teams": { teams: [TEAMS[0]] } };
    await act(async () => window.dispatchEvent(new Event("online")));
    await pass(1);
    expect(workspacesOn(host)).not.toContain("Кофейня");
  },
);
