import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import Toaster from "@/shared/ui/toaster/Toaster";
import { appToast } from "./toast";

test("a finished job leaves one toast, which shows how it ended and goes by itself", async () => {
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} }));
  // Toasts wait while nobody looks at the page.
  vi.spyOn(document, "hidden", "get").mockReturnValue(false);
  const host = document.createElement("div");
  const root = createRoot(host);
  root.render(<Toaster duration={50} />);
  const toasts = () => [...host.querySelectorAll("[data-sonner-toast]")].map((toast) => toast.textContent);
  const expectToasts = (texts: string[]) => vi.waitFor(() => expect(toasts()).toEqual(texts), 2000);
  await vi.waitFor(() => expect(host.innerHTML).not.toBe(""));

  appToast.progress("export", "Готовим файл", "10%");
  appToast.progress("export", "Готовим файл", "90%");
  await expectToasts(["Готовим файл90%"]);
  appToast.settle("export", "success", "Файл готов");
  await expectToasts(["Файл готов"]);
  await expectToasts([]);

  root.unmount();
});
