import { act } from "react";
import { createBrowserRouter, Outlet, RouterProvider } from "react-router";
import { beforeEach, expect, test, vi } from "vitest";
import { showOnTestPage } from "../../ui/showOnTestPage";
import { useBackNavigation, useNotePageBehind, useReturnTo } from "./useBackNavigation";

let workspaceId: string;
let goBack: () => void;
let returnTo: ReturnType<typeof useReturnTo>;
let router: ReturnType<typeof createBrowserRouter>;

function Layout() {
  useNotePageBehind(workspaceId);
  goBack = useBackNavigation("/home");
  returnTo = useReturnTo();
  return <Outlet />;
}

beforeEach(async () => {
  vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: true }));
  workspaceId = "1";
  history.pushState(null, "", "/");
  router = createBrowserRouter([{ path: "*", element: <Layout /> }]);
  await showOnTestPage(<RouterProvider router={router} />);
  return () => router.dispose();
});

const open = (path: string, replace = false) => act(() => router.navigate(path, { replace }));
const leadsTo = async (step: () => void, path: string) => {
  await act(async () => step());
  await act(() => vi.waitFor(() => expect(location.pathname).toBe(path)));
};

test("back buttons lead back through the client and never out of it", async () => {
  await open("/b");
  await open("/c");
  await open("/d", true);
  await leadsTo(goBack, "/b");
  await leadsTo(goBack, "/");
  await leadsTo(goBack, "/home");
  expect(router.state.historyAction).toBe("REPLACE");
});

test("on a phone the arrow over a chat goes back to the list, and Back doesn't open the chat again", async () => {
  await open("/settings");
  await open("/");
  await open("/chats/5");
  await open("/chats/5?message=1", true);
  await leadsTo(() => returnTo("/"), "/");
  await leadsTo(() => history.back(), "/settings");
});

test("on a phone the list takes the place of a chat that was opened elsewhere", async () => {
  await open("/");
  await open("/teams/7/chats/5");
  await leadsTo(() => returnTo("/teams/7"), "/teams/7");
  await leadsTo(() => returnTo("/"), "/");
  workspaceId = "2";
  await open("/chats/5");
  await leadsTo(() => returnTo("/"), "/");
  expect(router.state.historyAction).toBe("REPLACE");
});
