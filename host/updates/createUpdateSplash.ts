import { BrowserWindow, nativeTheme } from "electron";
import { i18n, translate } from "../../src/shared/lib/i18n/translate.ts";
import { ASSETS_DIR, IS_MAC, ownFile } from "../place.ts";
import { bringForward } from "../windows/mainWindow.ts";
import type { UpdateSplash } from "./launchUpdate.ts";

/** Stands in for the main window while a version loads. */
export function createUpdateSplash(version: string): UpdateSplash {
  const window = new BrowserWindow({
    width: 380,
    height: 190,
    useContentSize: true,
    resizable: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    title: "Quillo",
    show: false,
    autoHideMenuBar: true,
    backgroundColor: nativeTheme.shouldUseDarkColors ? "#191a1e" : "#ffffff",
    webPreferences: { contextIsolation: true, nodeIntegration: false, sandbox: true },
    ...(!IS_MAC && { icon: `${ASSETS_DIR}/icon.png` }),
  });
  const { webContents } = window;
  let isLoaded = false;
  let lastCall = "";

  const callPage = (call: string) => {
    lastCall = call;
    if (isLoaded && !window.isDestroyed()) {
      webContents.executeJavaScript(`window.qloUpdate.${call}`).catch(() => {});
    }
  };
  const close = () => {
    if (!window.isDestroyed()) window.close();
  };
  window.once("ready-to-show", () => window.show());
  webContents.on("did-finish-load", () => {
    isLoaded = true;
    if (lastCall) callPage(lastCall);
  });
  // Nobody is left without a window: the main one opens when this one is closed.
  window.loadFile(ownFile("update-splash.html"), { query: textsOf(version) }).catch(close);

  return {
    setProgress: (percent) => callPage(`progress(${Math.min(100, Math.max(0, Math.round(percent) || 0))})`),
    setInstalling: () => callPage("installing()"),
    focus: () => !window.isDestroyed() && bringForward(window),
    close,
    onClosed: (handler) => window.on("closed", handler),
  };
}

/** The page has no dictionaries. It fills in the percent. */
const textsOf = (version: string) => ({
  lang: i18n.language,
  title: translate("Обновляем Quillo"),
  loading: translate("Загружаем версию {{version}} · {{percent}} %", { version, percent: "{{percent}}" }),
  installing: translate("Устанавливаем версию {{version}}…", { version }),
  bar: translate("Загрузка обновления"),
  skip: translate("Открыть без обновления"),
});
