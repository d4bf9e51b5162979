import { QueryClientProvider } from "@tanstack/react-query";
import { createRoot } from "react-dom/client";
import { createMemoryRouter, RouterProvider } from "react-router";
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { AppLayout } from "@/app/layout/AppLayout";
import { savePendingInviteKey } from "@/entities/invites/pendingKey";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import PlaceInvitePage from "@/pages/invite/PlaceInvitePage";
import TeamInvitePage from "@/pages/invite/TeamInvitePage";
import { setCurrentContour } from "@/shared/config/contours";
import { queryClient } from "@/shared/lib/query/queryClient";
import { disconnectAllTeamSockets } from "@/shared/lib/realtime/teamSockets";
import { PLACE_INVITE_ROUTE, TEAM_INVITE_ROUTE } from "@/shared/lib/routes/paths";
import { fetchTeamToken, fetchTeamTokenFresh, invalidateTeamToken } from "@/shared/lib/session/teamTokens";
import { configureWithTeamToken } from "@/shared/lib/session/withTeamToken";
import { clearAccessToken, writeAccessToken } from "@/shared/lib/storage/accessToken";
import { type RunningService, start } from "../../../service/start.ts";

let service: RunningService;
let keys: Record<string, { id: string }>;
beforeAll(async () => {
  service = await start({ kind: "registry" });
});
afterAll(() => service.stop());

class SilentSocket extends EventTarget {
  readyState = 0;
  send() {}
  close() {}
}

beforeEach(async () => {
  setCurrentContour("legacy");
  ({ keys } = (await service.control("POST", "/reset")) as { keys: typeof keys });
  configureWithTeamToken({ fetchTeamToken, fetchTeamTokenFresh, invalidateTeamToken });
  const { fetch } = globalThis;
  vi.stubGlobal("fetch", (path: string, init?: RequestInit) => fetch(service.url + path, init));
  vi.stubGlobal("WebSocket", SilentSocket);
  return () => {
    disconnectAllTeamSockets();
    queryClient.clear();
    useViewerStore.getState().reset();
    useTeamsStore.getState().reset();
    invalidateTeamToken();
    clearAccessToken();
    setCurrentContour(null);
  };
});

async function signIn(user: string) {
  const session = await service.control("POST", "/session", { user });
  const { access, access_expires_at } = session as { access: string; access_expires_at: number };
  writeAccessToken(access, access_expires_at);
}

const as = (user: string, method: string, path: string, body = {}) =>
  service.control(method, `/as/${user}${path}`, body);

function open(path: string) {
  const router = createMemoryRouter(
    [
      {
        Component: AppLayout,
        children: [
          { path: TEAM_INVITE_ROUTE, Component: TeamInvitePage },
          { path: PLACE_INVITE_ROUTE, Component: PlaceInvitePage },
          { path: "*", element: "Страница" },
        ],
      },
    ],
    { initialEntries: [path] },
  );
  const host = document.createElement("div");
  const root = createRoot(host);
  onTestFinished(() => root.unmount());
  root.render(
    <QueryClientProvider client={queryClient}>
      <RouterProvider router={router} />
    </QueryClientProvider>,
  );
  return {
    host,
    press: (name: string) =>
      [...host.querySelectorAll("button")].find(({ textContent }) => textContent === name)?.click(),
    isAt: (wanted: string) => vi.waitFor(() => expect(router.state.location.pathname).toBe(wanted)),
    shows: (text: string) => vi.waitFor(() => expect(host.textContent).toContain(text)),
  };
}

test.each([
  ["somebody with a workspace", "member"],
  ["a newcomer", "newcomer"],
])("%s who signs in with an invitation still open joins that workspace and is shown it", async (_, user) => {
  await signIn(user);
  const path = `/auth-api/teams/${keys.other?.id}/keys/generate`;
  const made = (await as("mikhail", "POST", path)) as { keys: { key: string }[] };
  savePendingInviteKey(made.keys.at(-1)?.key ?? "");
  const { isAt, shows } = open("/profile");
  await isAt("/");
  await shows("Страница");
  const { list, activeWorkspaceId } = useTeamsStore.getState();
  expect(list.find(({ id }) => id === activeWorkspaceId)?.name).toBe("Соседи");
  expect(localStorage.getItem("pendingInviteKey")).toBeNull();
});

test("who follows a link once more isn't sent to sign in, also where nobody can say which workspace it is", async () => {
  await signIn("owner");
  const path = `/auth-api/teams/${keys.other?.id}/keys/generate`;
  const made = (await as("mikhail", "POST", path)) as { keys: { key: string }[] };
  const { host, shows } = open(`/teams/keys/${made.keys.at(-1)?.key}/accept`);
  await shows("Вы уже состоите в этой команде");
  expect([...host.querySelectorAll("main button")].map(({ textContent }) => textContent)).toEqual([
    "На главную",
  ]);
});

test("a link into a stream is tried again after a failure, and leads there a second time too", async () => {
  await signIn("member");
  const { key } = (await as("owner", "POST", `/client-api/streams/${keys.finance?.id}/invite_keys`)) as {
    key: string;
  };
  await service.control("POST", "/rules", {
    path: "/client-api/streams/invite_keys/accept",
    status: 503,
    times: 1,
  });
  const first = open(`/invite/team/${key}`);
  await first.shows("Не удалось принять приглашение");
  first.press("Повторить");
  await first.isAt(`/teams/${keys.finance?.id}`);
  const second = open(`/invite/team/${key}?id=${keys.finance?.id}`);
  await second.isAt(`/teams/${keys.finance?.id}`);
});

test("a link that none of the viewer's workspaces knows is called invalid", async () => {
  await signIn("owner");
  const { shows } = open("/invite/chat/unknown");
  await shows("Приглашение недействительно или истекло");
});
