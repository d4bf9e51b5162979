import { act } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { expect, test, vi } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import AppSharePage from "./AppSharePage";

test("a link that no longer holds can be left on a phone", async () => {
  vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: true }));
  const routes = [
    { path: "/", element: "Чаты" },
    { path: "/apps/share/:key", element: <AppSharePage /> },
  ];
  const router = createMemoryRouter(routes, { initialEntries: ["/apps/share/gone"] });
  const { host } = await showOnTestPage(<RouterProvider router={router} />);
  expect(host.textContent).toContain("Ссылка больше не действует");
  await act(async () => host.querySelector<HTMLElement>('[aria-label="Назад"]')?.click());
  expect(host.textContent).toBe("Чаты");
});
