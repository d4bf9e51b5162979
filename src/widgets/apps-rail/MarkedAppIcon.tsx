import { ArrowUp, LoaderCircle } from "lucide-react";
import { installationOwner, isSharedInstallation } from "@/entities/apps/access";
import { appDisplayName } from "@/entities/apps/addresses";
import { activeRebuild, isInstallationStopped, isRunningStatus } from "@/entities/apps/installationStates";
import { useIsNewApp } from "@/entities/apps/newAppsStore";
import { useAppOp } from "@/entities/apps/operationsStore";
import { useAppsCatalogQuery } from "@/entities/apps/queries";
import type { Installation } from "@/entities/apps/records";
import { hasKnownUpdate } from "@/entities/apps/updates";
import { useWakeFailed } from "@/entities/apps/wakeStore";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const SIZES = {
  rail: { icon: "size-11 rounded-xl text-sm", dot: "size-2.5", runningDot: "size-2" },
  phone: { icon: "size-14 rounded-[18px] text-lg", dot: "size-3", runningDot: "size-3" },
};

interface MarkedAppIconProps {
  app: Installation;
  size: keyof typeof SIZES;
}

/** An app with what one should know before opening it. */
export function MarkedAppIcon({ app, size }: MarkedAppIconProps) {
  const { t } = useI18n();
  const isNew = useIsNewApp(app.id);
  const isBusy = useAppOp(app.id) !== null;
  const isBeingMade = activeRebuild(app) !== null;
  const { icon, dot } = SIZES[size];
  return (
    <span className="relative flex">
      <AppAvatar
        appId={app.id}
        avatarUrl={app.avatarUrl}
        fallbackName={appDisplayName(app)}
        className={`${icon} shadow-xs`}
      />
      {(isBusy || isBeingMade) && (
        <span
          role="status"
          aria-label={isBeingMade ? t("Приложение готовится") : t("Выполняется…")}
          className={`${icon} absolute inset-0 flex items-center justify-center bg-black/45 text-white`}
        >
          <LoaderCircle aria-hidden className="size-5 animate-spin" />
        </span>
      )}
      {isNew ? (
        <Dot label={t("Новое приложение")} className={`${dot} bg-primary`} />
      ) : (
        !isSharedInstallation(app) && !isBeingMade && <StateDot app={app} size={size} />
      )}
      {isSharedInstallation(app) ? <Sharer app={app} /> : <UpdateMark app={app} />}
    </span>
  );
}

function StateDot({ app, size }: MarkedAppIconProps) {
  const { t } = useI18n();
  const { dot, runningDot } = SIZES[size];
  const isStopped = isInstallationStopped(app);
  if (useWakeFailed(app.id) && !isStopped) {
    return <Dot label={t("В приложении неполадки")} className={`${dot} bg-destructive`} />;
  }
  return isRunningStatus(app) ? (
    <Dot label={t("Запущено")} className={`${runningDot} bg-presence`} />
  ) : (
    <Dot
      label={t("Остановлено")}
      className={`${dot} ${isStopped ? "bg-destructive" : "bg-faint-foreground"}`}
    />
  );
}

const Dot = ({ label, className }: { label: string; className: string }) => (
  <span
    role="img"
    aria-label={label}
    title={label}
    className={mergeClassNames("absolute -top-0.5 -right-0.5 rounded-full ring-2 ring-background", className)}
  />
);

function UpdateMark({ app }: { app: Installation }) {
  const { t } = useI18n();
  const { data: catalog = [] } = useAppsCatalogQuery();
  if (!hasKnownUpdate(app, catalog)) return null;
  return (
    <span
      role="img"
      aria-label={t("Доступно обновление")}
      title={t("Доступно обновление")}
      className="absolute -top-1 -left-1 flex size-4 items-center justify-center rounded-full bg-primary text-primary-foreground ring-2 ring-background"
    >
      <ArrowUp aria-hidden strokeWidth={2.75} className="size-2.5" />
    </span>
  );
}

const selectUsers = ({ users }: TeamOverviewSnapshot) => users;

function Sharer({ app }: { app: Installation }) {
  const { t } = useI18n();
  const { data: users = [] } = useTeamOverviewSelect(useActiveWorkspaceId(), selectUsers);
  const owner = installationOwner(app, users);
  if (!owner) return null;
  const name = owner.name ?? t("Коллега");
  const label = t("Поделился: {{name}}", { name });
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className="absolute -right-1 -bottom-1 flex rounded-full ring-2 ring-background"
    >
      <Avatar name={name} src={owner.avatarUrl} size="xs" className="size-[18px] text-[7px]" />
    </span>
  );
}
