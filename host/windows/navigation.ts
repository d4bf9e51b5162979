import { screen, type WebContents, type WindowOpenHandlerResponse } from "electron";
import { IS_WINDOWS, ORIGIN, userFile } from "../place.ts";
import { BUILD_ENV } from "../server/buildEnv.ts";
import { host } from "../state.ts";
import {
  createIncomingPositionStore,
  incomingWindowOptions,
  isIncomingCallUrl,
  presentIncomingWindow,
  resolveIncomingWindowBounds,
  trackIncomingWindowPosition,
} from "./incomingPanel.ts";
import {
  lockMenuBarHidden,
  mainWindowWorkArea,
  navigateMainWindow,
  openExternalIfSafe,
  PAGE_WINDOW,
} from "./mainWindow.ts";
import { rememberWindowName } from "./openWindows.ts";
import { isOwnSource, resolveInAppDeepLink } from "./ownLinks.ts";
import { centerInWorkArea } from "./windowState.ts";

const POPUP_SIZE = { width: 900, height: 640 };

const panelPlace = createIncomingPositionStore(userFile("incoming-window.json"));

/** Every page of every window: it stays on the application's own origin, and opens nothing else. */
export function hardenWebContents(contents: WebContents): void {
  contents.setWindowOpenHandler(({ url }) => {
    if (isOwnSource(url, ORIGIN)) return allowWindow(url);
    openUrlFromApp(url);
    return { action: "deny" };
  });
  contents.on("did-create-window", (window, { url, frameName }) => {
    lockMenuBarHidden(window);
    rememberWindowName(window, frameName);
    if (!isIncomingCallUrl(url)) return;
    host.log("incoming", "panel-created");
    presentIncomingWindow(window);
    trackIncomingWindowPosition(window, panelPlace);
    window.on("closed", () => host.log("incoming", "panel-closed"));
  });
  const guard = (event: { url: string; isMainFrame: boolean; preventDefault(): void }) => {
    if (!event.isMainFrame || isOwnSource(event.url, ORIGIN)) return;
    event.preventDefault();
    openUrlFromApp(event.url);
  };
  contents.on("will-navigate", guard);
  contents.on("will-redirect", guard);
  // Else a page that wants to be asked first keeps its window, and the application with it, without a word.
  contents.on("will-prevent-unload", (event) => {
    if (host.isQuitting) event.preventDefault();
  });
}

function allowWindow(url: string): WindowOpenHandlerResponse {
  const workArea = mainWindowWorkArea();
  const workAreas = screen.getAllDisplays().map((display) => display.workArea);
  const options = isIncomingCallUrl(url)
    ? incomingWindowOptions(
        resolveIncomingWindowBounds({ workArea, workAreas, saved: panelPlace.get() }),
        PAGE_WINDOW,
        process.platform,
      )
    : {
        ...PAGE_WINDOW,
        ...POPUP_SIZE,
        ...centerInWorkArea(POPUP_SIZE, workArea),
        minWidth: 480,
        minHeight: 420,
        autoHideMenuBar: IS_WINDOWS,
      };
  // A call that was started in a window of its own goes on when that is closed.
  return { action: "allow", outlivesOpener: true, overrideBrowserWindowOptions: options };
}

/** The way out for every address that isn't the application's own. */
function openUrlFromApp(rawUrl: string): void {
  const ownPage = resolveInAppDeepLink(rawUrl, { env: BUILD_ENV, origin: ORIGIN });
  if (ownPage) navigateMainWindow(ownPage);
  else openExternalIfSafe(rawUrl);
}
