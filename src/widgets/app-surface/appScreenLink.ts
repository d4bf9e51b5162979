import { getShareOrigin } from "@/shared/config/shareOrigin";
import { DEFAULT_APP_SCREEN, installedAppScreenPath } from "@/shared/lib/routes/appScreens";
import { frameReportedScreen } from "@/widgets/app-frame/useAppFrameMessages";

/** A link to what the app shows now. */
export function appScreenLink(installationId: string): string {
  const frames = document.querySelectorAll<HTMLIFrameElement>("iframe[data-qlo-installation-id]");
  // The app lies hidden while its settings are shown.
  const frame = [...frames].find(
    (frame) => frame.dataset.qloInstallationId === installationId && !frame.closest("[hidden]"),
  );
  const screen = (frame && frameReportedScreen(frame)) ?? DEFAULT_APP_SCREEN;
  // Some apps leave in their address what the client has added to it.
  const added = frame && `r=${new URL(frame.src).searchParams.get("r")}`;
  const query = screen.query.split("&").filter((piece) => piece !== added);
  return getShareOrigin() + installedAppScreenPath(installationId, { ...screen, query: query.join("&") });
}
