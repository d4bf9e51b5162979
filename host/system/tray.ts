import type { Menu, MenuItemConstructorOptions, NativeImage, Tray } from "electron";
import { formatUnreadPhrase } from "./badgeController.ts";

const TRAY_LABELS = {
  open: "Открыть Quillo",
  install: "Перезапустить и обновить",
  login: "Запускать при входе",
  quit: "Выйти",
};

interface TrayState {
  unread: number;
  openAtLogin: boolean;
  /** Of an update that waits for a restart; empty when its number is unknown. */
  updateVersion: string | null;
}

interface TrayActions {
  onOpen(): void;
  onToggleLogin(enabled: boolean): void;
  onInstallUpdate(): void;
  onQuit(): void;
}

const formatTrayTooltip = (unread: number) =>
  unread > 0 ? `Quillo · ${formatUnreadPhrase(unread)}` : "Quillo";

function buildTrayMenuTemplate(
  { openAtLogin, updateVersion }: Omit<TrayState, "unread">,
  { onOpen, onToggleLogin, onInstallUpdate, onQuit }: TrayActions,
): MenuItemConstructorOptions[] {
  const install = TRAY_LABELS.install + (updateVersion ? ` до ${updateVersion}` : "");
  return [
    { label: TRAY_LABELS.open, click: onOpen },
    ...(updateVersion === null ? [] : [{ label: install, click: onInstallUpdate }]),
    { type: "separator" },
    {
      ...{ type: "checkbox", label: TRAY_LABELS.login, checked: openAtLogin },
      click: ({ checked }) => onToggleLogin(checked),
    },
    { type: "separator" },
    { label: TRAY_LABELS.quit, click: onQuit },
  ];
}

interface TrayOptions extends TrayActions {
  platform: NodeJS.Platform;
  icon: NativeImage;
  initial: TrayState;
  Tray: typeof Tray;
  Menu: typeof Menu;
}

export type AppTray = ReturnType<typeof createTray>;

/** The way back to a hidden window, and on Windows the only one in sight to quit. */
export function createTray({ platform, icon, initial, Tray, Menu, ...actions }: TrayOptions) {
  const isMac = platform === "darwin";
  if (isMac) icon.setTemplateImage(true);
  const tray = new Tray(icon);
  let state = initial;

  function render() {
    const { unread } = state;
    tray.setToolTip(formatTrayTooltip(unread));
    tray.setContextMenu(Menu.buildFromTemplate(buildTrayMenuTemplate(state, actions)));
    if (isMac) tray.setTitle(unread > 0 ? ` ${unread}` : "");
  }
  // On macOS a click opens the menu.
  if (!isMac) tray.on("click", actions.onOpen);
  render();

  return {
    update(patch: Partial<TrayState>) {
      const next = { ...state, ...patch };
      const isSame = (Object.keys(next) as (keyof TrayState)[]).every((key) => next[key] === state[key]);
      if (isSame) return;
      state = next;
      render();
    },
    destroy: () => tray.destroy(),
  };
}
