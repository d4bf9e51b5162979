import { LoaderCircle } from "lucide-react";
import { isSharedInstallation } from "@/entities/apps/access";
import { appDisplayName } from "@/entities/apps/addresses";
import { activeRebuild, isInstallationStopped, isRunningStatus } from "@/entities/apps/installationStates";
import { useAppOp } from "@/entities/apps/operationsStore";
import type { Installation } from "@/entities/apps/records";
import { useWakeFailed } from "@/entities/apps/wakeStore";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

export function MobileAppTile({ app }: { app: Installation }) {
  const { t } = useI18n();
  const open = useOpenInstallation();
  const name = appDisplayName(app);
  const isBusy = useAppOp(app.id) !== null;
  return (
    <button
      type="button"
      disabled={isBusy}
      onClick={() => void open(app.id)}
      className={mergeClassNames(
        "flex min-w-0 flex-col items-center gap-2 rounded-2xl px-1 pt-3 pb-2 outline-none focus-visible:focus-ring",
        isBusy ? "opacity-60" : !app.host && "opacity-70",
      )}
    >
      <span className="relative flex">
        <AppAvatar
          appId={app.id}
          avatarUrl={app.avatarUrl}
          fallbackName={name}
          className="size-14 rounded-[18px] text-lg shadow-xs"
        />
        {activeRebuild(app) ? (
          <span
            role="status"
            aria-label={t("Приложение готовится")}
            className="absolute inset-0 flex items-center justify-center rounded-[18px] bg-scrim text-white"
          >
            <LoaderCircle aria-hidden className="size-5 animate-spin" />
          </span>
        ) : (
          !isSharedInstallation(app) && <StateDot app={app} />
        )}
      </span>
      <span className="wrap-break-word line-clamp-2 h-8 w-full text-center text-xs">{name}</span>
    </button>
  );
}

function StateDot({ app }: { app: Installation }) {
  const { t } = useI18n();
  const hasFailed = useWakeFailed(app.id);
  const isStopped = isInstallationStopped(app);
  const [tone, label] =
    hasFailed && !isStopped
      ? ["bg-destructive", t("В приложении неполадки")]
      : isRunningStatus(app)
        ? ["bg-presence", t("Запущено")]
        : [isStopped ? "bg-destructive" : "bg-faint-foreground", t("Остановлено")];
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className={mergeClassNames(
        "absolute -top-0.5 -right-0.5 size-3 rounded-full ring-2 ring-background",
        tone,
      )}
    />
  );
}
