/*
 * Decides whether an app may be drawn or a notice takes its place. The checks run in a fixed order
 * and the first that holds wins: being rebuilt, stopped, refused, failed to wake, slow to wake.
 * Only when none holds are the children returned, so a notice also unmounts a frame that was
 * running. A stopped app has a notice of its own, which may offer a start or the way to a
 * subscription.
 */
import { ArrowLeftRight, Hourglass, LoaderCircle, Play, Square, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { stopInfo } from "@/entities/apps/installationStates";
import { rebuildHint } from "@/entities/apps/rebuildTexts";
import { appsErrorText, isAppUnavailableError } from "@/entities/apps/texts";
import type { InstallationWake } from "@/entities/apps/useInstallationWake";
import { stoppedByLabel, stopReasonLabel } from "@/entities/wallet-history/texts";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { navigateViaShell } from "@/shared/lib/routes/appNavigationStore";
import { subscriptionPath } from "@/shared/lib/routes/walletPaths";
import { Button } from "@/shared/ui/Button";
import { AgainButton, AppState, StateMark, WorkingRing } from "./AppState";
import type { AppStart } from "./useAppStart";

interface AppObstaclesProps {
  /**
   * May be null even for a stopped app, as the wake can report the stop by itself. The notice then
   * has no reason to show and no start button.
   */
  tile: InstalledAppTile | null;
  /**
   * Not the same as the tile's own flag: the caller lifts it once a start has been accepted, and
   * sets it when the wake says "stopped".
   */
  isStopped: boolean;
  starting: AppStart;
  /** The viewer isn't let in. */
  refusal: { error: unknown; retry(): void } | null;
  /**
   * Only "failed" and "slow" are handled here. The caller turns "stopped" and "error" into the two
   * props above.
   */
  wake: InstallationWake;
  avatar: ReactNode;
  /** The app, when nothing keeps it from running. */
  children: ReactNode;
}

export function AppObstacles({
  tile,
  isStopped,
  starting,
  refusal,
  wake,
  avatar,
  children,
}: AppObstaclesProps) {
  const { t } = useI18n();
  // Comes before the stop, so an app that is both stopped and being rebuilt shows that it is being
  // prepared, without a start button.
  if (tile?.rebuild) {
    return (
      <AppState role="status" mark={<WorkingRing>{avatar}</WorkingRing>} title={t("Приложение готовится")}>
        {rebuildHint(tile.rebuild)}
      </AppState>
    );
  }
  // Comes before the refusal: for a stopped app the viewer gets the start button and not an error
  // about a token that couldn't be had.
  if (isStopped) return <StoppedApp tile={tile} starting={starting} />;
  // One notice for errors of the token and of the wake; the retry belongs to whichever of them
  // failed. The title tells an app that is unavailable for now from one that can't be opened for
  // other reasons.
  if (refusal) {
    return (
      <AppState
        role="alert"
        mark={<StateMark icon={TriangleAlert} tone="alarm" />}
        title={
          isAppUnavailableError(refusal.error)
            ? t("Приложение временно недоступно")
            : t("Приложение недоступно")
        }
        action={<AgainButton onClick={refusal.retry} />}
      >
        {appsErrorText(refusal.error, t("Попробуйте ещё раз"))}
      </AppState>
    );
  }
  if (wake.status === "failed") {
    return (
      <AppState
        role="alert"
        mark={<StateMark icon={TriangleAlert} tone="alarm" />}
        title={t("В приложении неполадки")}
        action={<AgainButton onClick={wake.retry} />}
      >
        {t("Мы уже знаем о них и скоро исправим. Попробуйте открыть приложение позже.")}
      </AppState>
    );
  }
  // Still an alert with a retry, but in the calm tone, since the app may yet wake by itself.
  if (wake.status === "slow") {
    return (
      <AppState
        role="alert"
        mark={<StateMark icon={Hourglass} />}
        title={t("Приложение долго просыпается")}
        action={<AgainButton onClick={wake.retry} />}
      >
        {t("Можно подождать ещё или попробовать разбудить его снова.")}
      </AppState>
    );
  }
  // Waking also ends here. The children show that wait themselves, so their frame view is mounted
  // before the app is awake.
  return children;
}

function StoppedApp({ tile, starting }: Pick<AppObstaclesProps, "tile" | "starting">) {
  const { t } = useI18n();
  // Null without a tile, so the checks of the reason below must allow for there being none.
  const stop = tile && stopInfo(tile.app);
  // Leaves early, so that nobody is offered a start while the app is being handed over, not even
  // those who may manage it.
  if (stop?.reason === "TRANSFER") {
    return (
      <AppState
        role="status"
        mark={<StateMark icon={ArrowLeftRight} />}
        title={t("Идёт передача приложения")}
      >
        {t("На время передачи приложение остановлено. Если она не удастся, оно запустится снова.")}
      </AppState>
    );
  }
  // Without a tile the viewer's rights are unknown, and the start isn't offered.
  const canStart = tile?.canManage ?? false;
  // Everyone reads the explanation about the plan, but only the owner gets the button to the
  // subscription. Someone who may manage the app without owning it sees the start button and the
  // text.
  const needsPlan = stop?.reason === "SUBSCRIPTION_LIMIT";
  // A rebuild that has ended in failure, unlike the one in progress that is caught further up. It
  // adds a line and leaves the start button as it is.
  const hasFailedRebuild = tile?.app.imageRebuild?.state === "FAILED";
  // The start button takes the place of the mark, not of the action, so both it and the
  // subscription button can be there. No role is given, as this state waits for the viewer and
  // reports no progress.
  return (
    <AppState
      mark={canStart ? <StartButton {...starting} /> : <StateMark icon={Square} />}
      title={t("Приложение остановлено")}
      action={
        needsPlan &&
        tile?.isOwner && (
          <Button
            size="sm"
            variant="outline"
            data-testid="app-open-subscription"
            onClick={() => navigateViaShell(subscriptionPath(), null)}
          >
            {t("Открыть подписку")}
          </Button>
        )
      }
    >
      <p>
        {canStart
          ? t("Нажмите, чтобы запустить — экран откроется сразу после старта.")
          : t("Запустить его может только владелец установки.")}
      </p>
      {stop && (
        <p className="text-faint-foreground text-xs">
          {[stopReasonLabel(stop.reason), stop.stoppedBy && stoppedByLabel(stop.stoppedBy)]
            .filter(Boolean)
            .join(" · ")}
        </p>
      )}
      {needsPlan && (
        <p>
          {t(
            "Подписка кончилась или план не вмещает столько работающих приложений. Продлите или повысьте план — приложение запустится само.",
          )}
        </p>
      )}
      {hasFailedRebuild && <p>{t("Не удалось подготовить приложение. Попробуйте запустить ещё раз.")}</p>}
    </AppState>
  );
}

/**
 * Disabled while a start is under way, so a second click can't send another one.
 */
function StartButton({ start, isStarting }: AppStart) {
  const { t } = useI18n();
  const Icon = isStarting ? LoaderCircle : Play;
  return (
    <button
      type="button"
      title={t("Запустить")}
      aria-label={t("Запустить")}
      disabled={isStarting}
      onClick={start}
      className="flex size-18 shrink-0 items-center justify-center rounded-full bg-primary text-primary-foreground shadow-card outline-none transition-colors duration-hover hover:bg-primary-hover focus-visible:focus-ring"
    >
      <Icon aria-hidden className={isStarting ? "size-7 animate-spin" : "ml-1 size-7 fill-current"} />
    </button>
  );
}
