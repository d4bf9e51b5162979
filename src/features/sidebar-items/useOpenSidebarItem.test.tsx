/*
 * Checks that clicking the open chat cancels a move to a page that is still loading. The stream's
 * route stays pending until `load` is called, which happens after the second click, so the path at
 * the end tells which choice won.
 */
import { act } from "react";
import { createBrowserRouter, Outlet, RouterProvider } from "react-router";
import { expect, onTestFinished, test } from "vitest";
import { registerNextPath } from "@/shared/lib/routes/appNavigationStore";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import type { SidebarItem } from "./items";
import { type OpenSidebarItem, useOpenSidebarItem } from "./useOpenSidebarItem";

let open: OpenSidebarItem;

function Layout() {
  open = useOpenSidebarItem("t");
  return <Outlet />;
}

test("whoever goes on in the open chat stays there when the page that he chose before has loaded", async () => {
  const page = { Component: () => null };
  // Gets its real body when the router begins to load the lazy route, so it must be called after
  // the first click.
  let load = () => {};
  const lazy = () => new Promise<typeof page>((resolve) => (load = () => resolve(page)));

  history.replaceState(null, "", "/chats/a");
  const children = [
    { path: "/chats/a", ...page },
    { path: "/teams/s", lazy },
  ];
  const router = createBrowserRouter([{ Component: Layout, children }]);
  // Tells the store which path the router is heading for while the address still names the old
  // one.
  registerNextPath(() => router.state.navigation.location?.pathname);
  onTestFinished(() => {
    registerNextPath(() => undefined);
    history.replaceState(null, "", "/");
  });
  await showOnTestPage(<RouterProvider router={router} />);

  await act(async () => open({ kind: "stream", id: "s" } as SidebarItem));
  await act(async () => open({ kind: "chat", id: "a" } as SidebarItem));
  await act(async () => load());
  expect(location.pathname).toBe("/chats/a");
});
