import { act } from "react";
import { Outlet, RouterProvider, useRouteError } from "react-router";
import { expect, onTestFinished, test } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { createPageRouter } from "./pageRouter";

const Frame = () => (
  <>
    frame: <Outlet />
  </>
);
const Lost = () => String(useRouteError());

/** Its code comes or is lost when the test says so. */
function pageThatComesLater(name: string) {
  let end = (_error?: Error) => {};
  return {
    lazy: () =>
      new Promise<{ Component: () => string }>((resolve, reject) => {
        end = (error) => (error ? reject(error) : resolve({ Component: () => name }));
      }),
    arrive: () => act(async () => end()),
    fail: () => act(async () => end(new Error(`${name} is lost`))),
  };
}

test("a page stays until the next one is there", async () => {
  history.replaceState(null, "", "/first");
  onTestFinished(() => history.replaceState(null, "", "/"));
  const first = pageThatComesLater("first");
  const slow = pageThatComesLater("slow");
  const next = pageThatComesLater("next");
  const router = createPageRouter([
    {
      Component: Frame,
      HydrateFallback: () => "wait",
      children: [
        { path: "/first", lazy: first.lazy },
        { path: "/slow", lazy: slow.lazy },
        { ErrorBoundary: Lost, children: [{ path: "/next/:id", lazy: next.lazy }] },
      ],
    },
  ]);
  const { host } = await showOnTestPage(<RouterProvider router={router} />);
  const seen = () => [location.pathname + location.search, host.textContent];
  const go = (path: string) => act(async () => void router.navigate(path));

  expect(seen()).toEqual(["/first", "wait"]);
  await first.arrive();
  expect(seen()).toEqual(["/first", "frame: first"]);

  await go("/slow");
  await go("/next/1?a=b");
  await slow.arrive();
  expect(seen()).toEqual(["/first", "frame: first"]);
  await next.fail();
  expect(seen()).toEqual(["/next/1?a=b", "frame: Error: next is lost"]);

  await go("/first");
  await go("/next/2");
  await next.arrive();
  expect(seen()).toEqual(["/next/2", "frame: next"]);

  await act(async () => {
    const isBack = new Promise((resolve) => addEventListener("popstate", resolve, { once: true }));
    await router.navigate(-1);
    await isBack;
  });
  expect(seen()).toEqual(["/first", "frame: first"]);
});

test.each(["//evil.example/a", "/%2e%2e/\t/evil.example", "/\\evil.example", "https://evil.example/"])(
  "the path %j doesn't lead to another site",
  async (path) => {
    onTestFinished(() => history.replaceState(null, "", "/"));
    const router = createPageRouter([{ path: "*", element: "page" }]);
    await router.navigate(path);
    const { location: opened } = router.state;
    expect(new URL(router.createHref(opened), location.href).origin).toBe(location.origin);
  },
);
