import type { Menu, MenuItemConstructorOptions, NativeImage, Tray } from "electron";
import { i18n, translate } from "../../src/shared/lib/i18n/translate.ts";
import { formatUnreadPhrase } from "./badgeController.ts";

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
  { openAtLogin, updateVersion: version }: Omit<TrayState, "unread">,
  { onOpen, onToggleLogin, onInstallUpdate, onQuit }: TrayActions,
): MenuItemConstructorOptions[] {
  const install = version
    ? translate("Перезапустить и обновить до {{version}}", { version })
    : translate("Перезапустить и обновить");
  return [
    { label: translate("Открыть Quillo"), click: onOpen },
    ...(version === null ? [] : [{ label: install, click: onInstallUpdate }]),
    { type: "separator" },
    {
      type: "checkbox",
      label: translate("Запускать при входе"),
      checked: openAtLogin,
      click: ({ checked }) => onToggleLogin(checked),
    },
    { type: "separator" },
    { label: translate("Выйти", { context: "application" }), click: onQuit },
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
  const unsubscribe = i18n.subscribe(render);

  return {
    update(patch: Partial<TrayState>) {
      const next = { ...state, ...patch };
      const isSame = (Object.keys(next) as (keyof TrayState)[]).every((key) => next[key] === state[key]);
      if (isSame) return;
      state = next;
      render();
    },
    destroy() {
      unsubscribe();
      tray.destroy();
    },
  };
}
