import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import Toaster from "@/shared/ui/toaster/Toaster";
import { appToast } from "./toast";

async function openToaster() {
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  // Toasts wait while nobody looks at the page.
  vi.spyOn(document, "hidden", "get").mockReturnValue(false);
  const host = document.createElement("div");
  const root = createRoot(host);
  onTestFinished(() => root.unmount());
  root.render(<Toaster duration={50} />);
  const toasts = () => [...host.querySelectorAll("[data-sonner-toast]")].map((toast) => toast.textContent);
  await vi.waitFor(() => expect(host.innerHTML).not.toBe(""));
  return {
    host,
    expectToasts: (texts: string[]) => vi.waitFor(() => expect(toasts()).toEqual(texts)),
  };
}

test("a finished job leaves one toast, which shows how it ended and goes by itself", async () => {
  const { expectToasts } = await openToaster();
  appToast.progress("export", "Готовим файл", "10%");
  appToast.progress("export", "Готовим файл", "90%");
  await expectToasts(["Готовим файл90%"]);
  appToast.settle("export", "success", "Файл готов");
  await expectToasts(["Файл готов"]);
  await expectToasts([]);
});

test("news that stays until it is answered can be put away", async () => {
  const { host, expectToasts } = await openToaster();
  const action = { label: "Скачать", onClick() {} };
  appToast.withAction("info", "Доступна новая версия", { duration: Number.POSITIVE_INFINITY, action });
  await expectToasts(["Доступна новая версияСкачать"]);
  host.querySelector<HTMLElement>('button[aria-label="Закрыть"]')?.click();
  await expectToasts([]);
});
