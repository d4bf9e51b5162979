import { act } from "react";
import { renderToString } from "react-dom/server";
import { expect, test } from "vitest";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { MobileSidebarProvider, useMobileSidebar } from "./MobileSidebarProvider";

function MenuButton() {
  const { open, toggle } = useMobileSidebar();
  return <button type="button" aria-expanded={open} onClick={toggle} />;
}

test("all screens see one drawer, and one outside the layout is told so", async () => {
  const { host } = await showOnTestPage(
    <MobileSidebarProvider>
      <MenuButton />
      <MenuButton />
    </MobileSidebarProvider>,
  );
  const press = () => host.querySelector("button")?.click();
  await act(async () => press());
  expect(host.querySelectorAll("[aria-expanded=true]")).toHaveLength(2);
  await act(async () => [press(), press()]);
  expect(host.querySelectorAll("[aria-expanded=true]")).toHaveLength(2);
  expect(() => renderToString(<MenuButton />)).toThrow("within MobileSidebarProvider");
});
