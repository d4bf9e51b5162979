import { act } from "react";
import { createMemoryRouter, Outlet, RouterProvider } from "react-router";
import { expect, test } from "vitest";
import { showOnTestPage } from "../../ui/showOnTestPage";
import { useBackNavigation, useSpaHistoryDepthTracker } from "./useBackNavigation";

function Layout() {
  useSpaHistoryDepthTracker();
  const goBack = useBackNavigation("/home");
  return (
    <button type="button" onClick={goBack}>
      <Outlet />
    </button>
  );
}

test("back buttons lead back through the client and never out of it", async () => {
  const router = createMemoryRouter([{ path: "*", element: <Layout /> }], {
    initialEntries: ["/before-the-client", "/a"],
  });
  const { host } = await showOnTestPage(<RouterProvider router={router} />);
  const goBack = () => act(async () => host.querySelector("button")?.click());
  const path = () => router.state.location.pathname;

  await act(() => router.navigate("/b"));
  await act(() => router.navigate("/c"));
  await act(() => router.navigate("/d", { replace: true }));
  await goBack();
  expect(path()).toBe("/b");
  await goBack();
  expect(path()).toBe("/a");
  await goBack();
  expect(path()).toBe("/home");
  expect(router.state.historyAction).toBe("REPLACE");
});
