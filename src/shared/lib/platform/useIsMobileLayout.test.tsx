import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { useIsMobileLayout } from "./useIsMobileLayout";

const Layout = () => (useIsMobileLayout() ? "телефон" : "компьютер");

test("the layout follows the window's width, with one query for all who ask", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const query = Object.assign(new EventTarget(), { matches: false });
  const matchMedia = vi.fn(() => query);
  vi.stubGlobal("matchMedia", matchMedia);
  const host = document.createElement("div");
  const root = createRoot(host);
  await act(() => root.render([<Layout key={1} />, <Layout key={2} />]));
  expect(host.textContent).toBe("компьютеркомпьютер");

  query.matches = true;
  await act(() => query.dispatchEvent(new Event("change")));
  expect(host.textContent).toBe("телефонтелефон");
  expect(matchMedia).toHaveBeenCalledOnce();
  await act(() => root.unmount());
});
