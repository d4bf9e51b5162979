/*
 * Draws an app's avatar with small marks at its corners and a veil with a spinner while something
 * is done to it. The marks are told apart by place: top right for new or for status, top left for
 * an update, bottom right for who shared it. They share one round badge, `Mark`, and the two icon
 * sizes come from one table.
 */
import { ArrowUp, LoaderCircle } from "lucide-react";
import type { ReactNode } from "react";
import { useIsNewApp } from "@/entities/apps/newAppsStore";
import { useAppOp } from "@/entities/apps/operationsStore";
import { APP_STATUS_DOT, appTileStatusLabel, useAppTileStatus } from "@/features/apps/tileStatus";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { useSharer } from "./useSharer";

/**
 * Sizes by place. `runningDot` is separate because in the rail the dot of a running app is smaller
 * than the others; on the phone both are the same.
 */
const SIZES = {
  rail: { icon: "size-11 rounded-xl text-sm", dot: "size-2.5", runningDot: "size-2" },
  phone: { icon: "size-14 rounded-[18px] text-lg", dot: "size-3", runningDot: "size-3" },
};

interface MarkedAppIconProps {
  tile: InstalledAppTile;
  size: keyof typeof SIZES;
}

/** An app with what one should know before opening it. */
export function MarkedAppIcon({ tile, size }: MarkedAppIconProps) {
  const { t } = useI18n();
  // `canManage` gates the status dot and the update mark, so someone who can't manage the app sees
  // neither.
  const { id, name, avatarUrl, rebuild, canManage } = tile;
  const isNew = useIsNewApp(id);
  // Either an operation or `rebuild` brings up the veil; when both hold, its label speaks of the
  // rebuild.
  const isBusy = useAppOp(id) !== null;
  // Shown only for an app that isn't new and isn't being rebuilt: the "new" mark takes the same
  // corner and wins.
  const status = useAppTileStatus(tile);
  const sharer = useSharer(tile);
  const { icon, dot, runningDot } = SIZES[size];
  return (
    <span className="relative flex">
      <AppAvatar appId={id} avatarUrl={avatarUrl} fallbackName={name} className={`${icon} shadow-xs`} />
      {(isBusy || rebuild) && (
        <span
          role="status"
          aria-label={rebuild ? t("Приложение готовится") : t("Выполняется…")}
          className={`${icon} absolute inset-0 flex items-center justify-center bg-black/45 text-white`}
        >
          {/* Some apps are prepared for minutes, in view of every page: few frames do. */}
          <LoaderCircle aria-hidden className="size-5 animate-[hundred-turns_100s_steps(800)_infinite]" />
        </span>
      )}
      {isNew ? (
        <NewAppMark className={dot} />
      ) : (
        canManage &&
        !rebuild && (
          <Mark
            label={appTileStatusLabel(status)}
            className={`${status === "running" ? runningDot : dot} -top-0.5 -right-0.5 ${APP_STATUS_DOT[status]}`}
          />
        )
      )}
      {tile.hasKnownUpdate && canManage && (
        <Mark
          label={t("Доступно обновление")}
          className="-top-1 -left-1 size-4 bg-primary text-primary-foreground"
        >
          <ArrowUp aria-hidden strokeWidth={2.75} className="size-2.5" />
        </Mark>
      )}
      {sharer && (
        <Mark label={t("Поделился: {{name}}", { name: sharer.name })} className="-right-1 -bottom-1">
          <Avatar name={sharer.name} src={sharer.avatarUrl} size="xs" className="size-[18px] text-[7px]" />
        </Mark>
      )}
    </span>
  );
}

/**
 * The label serves both as tooltip and as accessible name, since the badge itself carries a colour
 * or a picture but no text. It is positioned absolutely, so its parent must be positioned.
 */
const Mark = ({ label, className, children }: { label: string; className: string; children?: ReactNode }) => (
  <span
    role="img"
    aria-label={label}
    title={label}
    className={`absolute flex items-center justify-center rounded-full ring-2 ring-background ${className}`}
  >
    {children}
  </span>
);

/**
 * The caller gives the size; corner and colour are fixed here.
 */
export function NewAppMark({ className }: { className: string }) {
  const { t } = useI18n();
  return <Mark label={t("Новое приложение")} className={`${className} -top-0.5 -right-0.5 bg-primary`} />;
}
