import type { ReactNode } from "react";
import type { InstallationHealth } from "@/entities/apps/records";
import { APP_STATUS_DOT, useAppTileStatus } from "@/features/apps/tileStatus";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { DialogTitle } from "@/shared/ui/Dialog";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { formatVersion, healthLook, installationStatusText } from "./detailTexts";

const TONES = {
  ok: { dot: "bg-presence", chip: "bg-success-soft text-success" },
  warning: { dot: "bg-warning", chip: "bg-warning-soft text-warning" },
  muted: { dot: "bg-faint-foreground", chip: "" },
};

interface AppHeaderProps {
  tile: InstalledAppTile;
  health: InstallationHealth | null;
}

/** Which app it is, and how it is. */
export function AppHeader({ tile, health }: AppHeaderProps) {
  const { id, name, avatarUrl, app } = tile;
  const status = useAppTileStatus(tile);
  const look = health && healthLook(health);
  return (
    <header className="relative flex items-center gap-4 overflow-hidden px-5 pt-6 pb-5">
      {avatarUrl ? (
        <img
          src={avatarUrl}
          alt=""
          className="absolute inset-0 size-full scale-150 object-cover opacity-15 blur-2xl"
        />
      ) : (
        <i className="absolute -top-26 -left-12 size-54 bg-[radial-gradient(closest-side,var(--primary),transparent)] opacity-15" />
      )}
      <AppAvatar
        appId={id}
        avatarUrl={avatarUrl}
        fallbackName={name}
        className="relative size-18 rounded-[20px] text-2xl shadow-card"
      />
      <div className="relative min-w-0 flex-1">
        <DialogTitle title={name} className="wrap-anywhere line-clamp-2 pr-10 font-semibold text-xl">
          {name}
        </DialogTitle>
        <div className="mt-2 flex flex-wrap gap-1.5">
          <StateChip
            dot={APP_STATUS_DOT[status]}
            className={status === "running" ? TONES.ok.chip : undefined}
          >
            {installationStatusText(app, status)}
          </StateChip>
          {look && (
            <StateChip dot={TONES[look.tone].dot} className={TONES[look.tone].chip}>
              {look.text}
            </StateChip>
          )}
          {app.version && (
            <StateChip title={app.version} className="font-mono">
              <span className="max-w-32 truncate">{formatVersion(app.version)}</span>
            </StateChip>
          )}
        </div>
      </div>
    </header>
  );
}

interface StateChipProps {
  dot?: string;
  title?: string;
  className?: string;
  children: ReactNode;
}

const StateChip = ({ dot, title, className, children }: StateChipProps) => (
  <span
    title={title}
    className={mergeClassNames(
      "flex h-6 items-center gap-1.5 rounded-full bg-accent px-2.5 font-medium text-muted-foreground text-xs",
      className,
    )}
  >
    {dot && <i className={`size-2 rounded-full ${dot}`} />}
    {children}
  </span>
);
