import { afterEach, expect, test, vi } from "vitest";
import type { DesktopApi, UpdateState } from "@/shared/lib/desktop/contract";
import { appToast } from "@/shared/lib/toast";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { useDesktopUpdateToast } from "./useDesktopUpdateToast";

afterEach(() => {
  delete window.qloDesktop;
});

function Updates() {
  useDesktopUpdateToast();
  return null;
}

test("each version is offered once to load and once to install, and the first offer goes with the second", async () => {
  const shown: string[] = [];
  vi.spyOn(appToast, "withAction").mockImplementation((_kind, text, { action }) => {
    shown.push(`${text}: ${action.label}`);
    return shown.length;
  });
  const dismiss = vi.spyOn(appToast, "dismiss").mockReturnValue();
  let push = (_state: UpdateState) => {};
  const updates = {
    get: async () => ({ status: "available", currentVersion: "1.0.0", version: "1.1.0" }),
    onState(handler) {
      push = handler;
      return () => {};
    },
  } as Partial<DesktopApi["updates"]>;
  window.qloDesktop = { isDesktop: true, updates: updates as DesktopApi["updates"] };

  await showOnTestPage(<Updates />);
  const tell = (state: Partial<UpdateState>) =>
    push({ status: "idle", currentVersion: "1.0.0", auto: false, ...state });
  tell({ status: "available", version: "1.1.0" });
  tell({ status: "downloading", version: "1.1.0", percent: 5 });
  tell({ status: "ready" });
  expect(dismiss).not.toHaveBeenCalled();
  tell({ status: "ready", version: "1.1.0" });
  tell({ status: "ready", version: "1.1.0", auto: true });
  expect(shown).toEqual([
    "Доступна новая версия Quillo 1.1.0: Скачать",
    "Доступна новая версия Quillo 1.1.0: Перезапустить и обновить",
  ]);
  expect(dismiss).toHaveBeenCalledExactlyOnceWith(1);
});
