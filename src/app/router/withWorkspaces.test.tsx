import { act } from "react";
import { flushSync } from "react-dom";
import { createBrowserRouter, Outlet, RouterProvider } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { useActiveWorkspaceId, useTeamsStore } from "@/entities/teams/store";
import { setCurrentContour } from "@/shared/config/contours";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useSwitchWorkspace } from "@/widgets/rail/useSwitchWorkspace";
import { withWorkspaces } from "./withWorkspaces";

const shown = new Set<string>();

function Page() {
  shown.add(`${location.pathname} in ${useActiveWorkspaceId()}`);
  return null;
}

function Rail() {
  const switchWorkspace = useSwitchWorkspace();
  return (
    <>
      <button type="button" onClick={() => switchWorkspace("2")} />
      <Outlet />
    </>
  );
}

test("a chat is shown in its own workspace alone, also on the way back", async () => {
  setCurrentContour("legacy");
  history.replaceState(null, "", "/chats/5");
  onTestFinished(() => {
    useTeamsStore.getState().reset();
    history.replaceState(null, "", "/");
    setCurrentContour(null);
  });
  const list = ["1", "2"].map((id) => ({ id, name: id }));
  const children = [
    { path: "/", lazy: async () => ({ Component: Page }) },
    { path: "/chats/5", Component: Page },
  ];
  const router = withWorkspaces(createBrowserRouter([{ Component: Rail, children }]));
  useTeamsStore.setState({ list, activeWorkspaceId: "1" });
  const { host } = await showOnTestPage(
    <RouterProvider router={router} flushSync={(draw) => void flushSync(draw)} />,
  );
  await act(async () => host.querySelector("button")?.click());
  expect(useTeamsStore.getState().activeWorkspaceId).toBe("2");
  await act(async () => {
    history.back();
    await vi.waitFor(() => expect(useTeamsStore.getState().activeWorkspaceId).toBe("1"));
  });
  expect([...shown]).toEqual(["/chats/5 in 1", "/ in 2"]);
});
