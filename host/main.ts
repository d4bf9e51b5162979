import { homedir } from "node:os";
import { relative } from "node:path";
import { app, dialog, session } from "electron";
import { translate } from "../src/shared/lib/i18n/translate.ts";
import { enforceBuildEnvStorage } from "./buildEnvStorage.ts";
import { listenLanguage } from "./language.ts";
import { createFileLogger, resolveLogsDir } from "./log.ts";
import { DIST_DIR, IS_WINDOWS, ORIGIN, PORT, userFile } from "./place.ts";
import { BUILD_ENV } from "./server/buildEnv.ts";
import { listenJurisdiction } from "./server/listenJurisdiction.ts";
import { listenMediaCache } from "./server/listenMediaCache.ts";
import { startServer } from "./server/localServer.ts";
import { createMediaCache } from "./server/mediaCache.ts";
import { host } from "./state.ts";
import { listenCallHotkeys, syncCallHotkeysActivity } from "./system/callHotkeys.ts";
import { createAppTray } from "./system/createAppTray.ts";
import { listenLoginItem, shouldStartHidden } from "./system/loginItem.ts";
import { listenMediaAccess } from "./system/mediaAccess.ts";
import { listenNotifications } from "./system/notifications.ts";
import { listenRendererLog } from "./system/pageLog.ts";
import { enableDisplayCapture, grantMediaPermissions } from "./system/permissions.ts";
import { listenPower } from "./system/power.ts";
import { installAtLaunch, startUpdates } from "./updates/startUpdates.ts";
import { relaxEmbeddedAppCookies } from "./windows/cookies.ts";
import { listenCallWindowFocus } from "./windows/listenCallWindowFocus.ts";
import { createMainWindow, revealMainWindow } from "./windows/mainWindow.ts";
import { hardenWebContents } from "./windows/navigation.ts";

/** Also the bundle's identifier. Windows shows notifications only of a process that carries it. */
const APP_USER_MODEL_ID = "team.qlo.desktop";
const LAUNCH_CHECK_TIMEOUT_MS = 3000;

const mediaCache = createMediaCache({ dir: userFile("media-cache") });

if (app.requestSingleInstanceLock()) beginLife();
else app.quit();

function beginLife(): void {
  host.startHidden = shouldStartHidden(process.argv);
  if (IS_WINDOWS) app.setAppUserModelId(APP_USER_MODEL_ID);
  // Five minutes after a window was hidden its clocks would run once a minute, and a call that is over go on ringing.
  app.commandLine.appendSwitch("disable-features", "IntensiveWakeUpThrottling");

  app.on("web-contents-created", (_event, contents) => {
    hardenWebContents(contents);
    syncCallHotkeysActivity(contents);
  });
  app.on("second-instance", () => {
    host.log("app", "second-instance");
    revealMainWindow();
  });
  app.on("activate", revealMainWindow);
  app.on("before-quit", () => {
    host.log("app", "before-quit");
    host.isQuitting = true;
  });
  // Whoever listens here keeps the process alive: without windows it goes on in the tray.
  app.on("window-all-closed", () => host.log("app", "window-all-closed"));
  app.on("will-quit", () => {
    host.tray?.destroy();
    host.tray = null;
    void host.server?.close();
    host.server = null;
  });
  app
    .whenReady()
    .then(startApp)
    .catch((error: Error) => {
      // Without a window nobody would ever know.
      host.log("app", "start failed", { reason: error.message });
      dialog.showErrorBox(translate("Quillo не смог запуститься"), error.message);
      app.quit();
    });
}

/** The order counts: pages speak as soon as there is a server, so everything that answers them comes before it. */
async function startApp(): Promise<void> {
  openLog();

  const { defaultSession } = session;
  grantMediaPermissions(defaultSession, ORIGIN);
  enableDisplayCapture(defaultSession);
  relaxEmbeddedAppCookies(defaultSession, ORIGIN);

  listenPower();
  listenJurisdiction();
  listenRendererLog();
  listenNotifications();
  listenCallWindowFocus();
  listenCallHotkeys();
  listenMediaAccess();
  listenLoginItem();
  listenMediaCache(mediaCache);

  const { updates, settings } = await startUpdates();
  if (settings.consumeRelaunchHidden(Date.now())) {
    host.startHidden = true;
    host.log("app", "relaunch-hidden");
  }
  const launchCheck = updates.checkAtLaunch(LAUNCH_CHECK_TIMEOUT_MS);
  await Promise.all([enforceBuildEnvStorage(), listenLanguage()]);
  await openServer();
  createAppTray();
  const found = await launchCheck;

  host.startupPending = false;
  if (host.revealPending) host.startHidden = false;
  if (!found || !installAtLaunch(found, { updates, settings })) createMainWindow();
}

function openLog(): void {
  const { platform } = process;
  const dir = resolveLogsDir({ platform, home: homedir(), userData: app.getPath("userData") });
  const mirror = app.isPackaged ? undefined : (line: string) => console.log(line);
  const { log, file } = createFileLogger({ dir, name: "qlo-desktop", mirror });
  host.log = log;
  const { startHidden } = host;
  log("app", "start", { version: app.getVersion(), env: BUILD_ENV, platform, file, startHidden });
}

async function openServer(): Promise<void> {
  try {
    host.server = await startServer({
      distDir: DIST_DIR,
      port: PORT,
      media: mediaCache,
      getJurisdiction: () => host.jurisdiction,
      onReadError: (file, error) =>
        host.log("server", "read failed", { file: relative(DIST_DIR, file), reason: String(error) }),
    });
  } catch (error) {
    const port = { port: PORT };
    const text = translate("Не удалось занять порт {{port}} — вероятно, его держит другой процесс.", port);
    throw new Error(`${text}\n\n${error}`);
  }
}
