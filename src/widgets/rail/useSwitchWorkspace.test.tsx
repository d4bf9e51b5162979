import { act } from "react";
import { createMemoryRouter, Outlet, RouterProvider } from "react-router";
import { expect, onTestFinished, test } from "vitest";
import { useActiveWorkspaceId, useTeamsStore } from "@/entities/teams/store";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useSwitchWorkspace } from "./useSwitchWorkspace";

const shownIn = new Set<string | null>();

function Chat() {
  shownIn.add(useActiveWorkspaceId());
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

test("the open chat is never shown in the workspace that one goes to", async () => {
  useTeamsStore.setState({ activeWorkspaceId: "1" });
  onTestFinished(() => useTeamsStore.getState().reset());
  const children = [
    { path: "/", lazy: async () => ({ element: "Чаты" }) },
    { path: "/chats/5", Component: Chat },
  ];
  const router = createMemoryRouter([{ Component: Rail, children }], { initialEntries: ["/chats/5"] });
  const { host } = await showOnTestPage(<RouterProvider router={router} />);

  await act(async () => host.querySelector("button")?.click());
  expect([host.textContent, useTeamsStore.getState().activeWorkspaceId]).toEqual(["Чаты", "2"]);
  expect([...shownIn]).toEqual(["1"]);
});
