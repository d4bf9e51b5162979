/*
 * Brings together what an installed app needs in order to run and draws it under the client's
 * header. The list of installed apps says whether it is stopped, a start may lift that, and the
 * wake and the token are then needed together to build the frame's address. What stands in the way
 * is sorted into stopped, refused or waking and handed to the obstacles, with the frame view
 * inside them. Two effects work beside this: one tries again when the network returns, the other
 * leaves settings that no longer exist.
 */
import { Globe } from "lucide-react";
import { useEffect, useEffectEvent, useMemo } from "react";
import { installedAppUrl, withAppToken } from "@/entities/apps/addresses";
import { type AppView, useOpenAppStore } from "@/entities/apps/openAppStore";
import { useAppOp } from "@/entities/apps/operationsStore";
import { useInstalledAppsQuery } from "@/entities/apps/queries";
import { isAppUnavailableError } from "@/entities/apps/texts";
import { useInstallationWake } from "@/entities/apps/useInstallationWake";
import { useInstalledAppToken } from "@/entities/apps/useInstalledAppToken";
import { findInstalledAppTile, type InstalledAppTile } from "@/features/apps/tiles";
import { useInstalledAppTiles } from "@/features/apps/useInstalledAppTiles";
import { useIsDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindowStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { isSecurePageUrl } from "@/shared/lib/safeUrl";
import { sidebarModeTransition } from "@/shared/lib/theme/sidebarModeTransition";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import { frameLocaleAndTheme } from "@/widgets/app-frame/frameLocaleAndTheme";
import { ChatPaneHeader } from "@/widgets/chat-header/ChatPaneHeader";
import { AppFrameView } from "./AppFrameView";
import { AppObstacles } from "./AppObstacles";
import { AppSurfaceMenu } from "./AppSurfaceMenu";
import { appSurfaceBusyState } from "./busyState";
import { useAppStart } from "./useAppStart";

/** An installed app under a header of the client's own. It runs on while another one is shown. */
export function AppSurface({ view, isShown }: { view: AppView; isShown: boolean }) {
  const { t } = useI18n();
  const { teamId, appId, url, title } = view;
  const isSettings = view.view === "settings";
  const isMobile = useIsMobileLayout();
  const isExpanded = useOpenAppStore((state) => state.isExpanded);
  const isInOwnWindow = useIsDetachedWindow();
  // Read without subscribing, since only actions are taken; the parts that can change have
  // selectors of their own.
  const { minimize, close, closeSettings, toggleExpanded } = useOpenAppStore.getState();

  // The time of the last list serves twice: the start gets it together with the tile, and it is
  // part of the revision given to the frame view.
  const { dataUpdatedAt: listedAt } = useInstalledAppsQuery();
  const tile = findInstalledAppTile(useInstalledAppTiles().groups, appId);
  const installation = tile?.app;
  // The wake is declared further down, because it needs to know whether the start was accepted.
  // The arrow puts off reading it; passing wake.retry directly would throw here, before its
  // declaration.
  const starting = useAppStart(appId, { tile, listedAt }, () => wake.retry());
  // An app that isn't in the list counts as allowed to run. An accepted start counts as well,
  // while the list still calls the app stopped; without that the stop notice would stay until the
  // next list.
  const mayRun = !tile?.isStopped || starting.isAccepted;
  const token = useInstalledAppToken(teamId, appId, { appUrl: url });
  const wake = useInstallationWake(teamId, appId, { enabled: mayRun, openKey: url });
  const isAwake = wake.status === "awake";
  // The address depends on this string and not on the query's data, so a fresh answer with the
  // same token doesn't change it.
  const key = token.data?.token;
  // A new look alone doesn't load an app anew.
  const src = useMemo(
    () => (key && isAwake ? withAppToken(url, key, frameLocaleAndTheme()) : null),
    [url, key, isAwake],
  );
  // A token error counts only when there is no token at all: if a later fetch fails, the app runs
  // on with the one it has. The token's error goes before the wake's. In its "error" state the
  // wake already has the error and retry that a refusal needs, so it is passed as it is.
  const refusal =
    !token.data && token.error
      ? { error: token.error, retry: () => void token.refetch() }
      : wake.status === "error"
        ? wake
        : null;

  // Perhaps only the line was missing.
  const tryAgain = useEffectEvent(() => {
    // Looser than the refusal above: a failed token fetch is repeated even when an older token is
    // still in use. Both may be retried at once.
    if (token.error) void token.refetch();
    if (wake.status === "error") wake.retry();
  });
  // Subscribes once; the effect event still sees the token and the wake of the latest render.
  useEffect(() => {
    const hear = () => tryAgain();
    window.addEventListener("online", hear);
    return () => window.removeEventListener("online", hear);
  }, []);

  const busy = appSurfaceBusyState(useAppOp(appId)?.kind);
  useLeaveLostSettings(view, tile, isShown);
  // A function, as the header and the notices need different sizes. Until the installation is
  // known the view's title stands in for its name.
  const avatar = (className: string) => (
    <AppAvatar
      appId={appId}
      avatarUrl={installation?.avatarUrl}
      fallbackName={installation?.name ?? title}
      className={className}
    />
  );
  // The frame view is keyed by the address without its token, so another address begins with fresh
  // loading state, while a new token only changes its src. Its revision joins status, version and
  // list time, so a refreshed list is reported as a change even if the app is the same. A token
  // fetch that fails because the app is unavailable is shown as waking for as long as no refusal
  // stands.
  return (
    <section
      aria-label={title}
      className="flex h-full flex-col bg-background md:[&>header]:border-transparent"
    >
      <ChatPaneHeader
        avatar={avatar("size-7 rounded-lg text-xs")}
        title={title}
        showBackButton={isMobile}
        backLabel={t("Чаты")}
        isOverPage
        onBack={minimize}
        closeLabel={isSettings ? t("Закрыть настройки") : t("Закрыть приложение")}
        onClose={() => (isSettings ? closeSettings(appId) : close(appId))}
        maximizeLabel={isExpanded ? t("Свернуть приложение") : t("Развернуть приложение")}
        isMaximized={isExpanded}
        surface={isSettings ? undefined : { kind: "app", id: appId }}
        onToggleMaximize={isInOwnWindow ? undefined : () => sidebarModeTransition(toggleExpanded)}
        actions={
          <>
            {!isMobile && (
              <button
                type="button"
                title={t("Открыть в новой вкладке")}
                aria-label={t("Открыть в новой вкладке")}
                disabled={!src || !isSecurePageUrl(url)}
                onClick={() => src && window.open(src, "_blank", "noopener,noreferrer")}
                className={`${CHAT_HEADER_ROUND_BUTTON_CLASS} disabled:pointer-events-none disabled:opacity-45`}
              >
                <Globe aria-hidden className="size-[18px]" />
              </button>
            )}
            {tile && <AppSurfaceMenu tile={tile} />}
          </>
        }
      />
      <div className="relative flex min-h-0 flex-1 flex-col overflow-hidden bg-card md:mr-3 md:mb-3 md:rounded-2xl md:shadow-card">
        <AppObstacles
          tile={tile}
          isStopped={!mayRun || wake.status === "stopped"}
          starting={starting}
          refusal={refusal}
          wake={wake}
          avatar={avatar("size-14 rounded-[18px] text-lg")}
        >
          <AppFrameView
            key={url}
            src={src}
            hasCookie={token.data?.hasCookie ?? false}
            isWaking={wake.status === "waking" || isAppUnavailableError(token.failureReason)}
            busy={busy}
            revision={[installation?.status, installation?.version, listedAt].join(":")}
            title={title}
            teamId={teamId}
            appId={appId}
            avatar={avatar("size-14 rounded-[18px] text-lg")}
          />
        </AppObstacles>
      </div>
    </section>
  );
}

/** An update may take an app's settings away while they are open. */
function useLeaveLostSettings(
  { teamId, appId, view }: AppView,
  tile: InstalledAppTile | null,
  isShown: boolean,
): void {
  // Compared with false on purpose: without a tile the value is undefined, and settings mustn't
  // close just because the list isn't there yet. Settings in the background are left alone until
  // they are shown.
  const isLost = isShown && view === "settings" && tile?.app.hasSettings === false;
  // Points at the app's root, since the address of the settings is of no use to the view that
  // replaces them.
  const url = tile && installedAppUrl(tile.app, "/");
  const title = tile?.name ?? "";
  useEffect(() => {
    if (!isLost || !url) return;
    const { resume, open, closeSettings } = useOpenAppStore.getState();
    // An app view that is still alive is taken up again, which keeps its page; a new one is opened
    // only if there is none to resume. The settings are closed after that.
    if (!resume(appId, "app")) open({ teamId, appId, title, url, view: "app" });
    closeSettings(appId);
  }, [isLost, teamId, appId, title, url]);
}
