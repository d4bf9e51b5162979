import { useWakeFailed } from "@/entities/apps/wakeStore";
import { translate } from "@/shared/lib/i18n/translate";
import type { InstalledAppTile } from "./tiles";

/** "pending": it is neither running nor stopped, as while it is being deployed. */
export type AppTileStatus = "running" | "stopped" | "troubled" | "pending";

type Running = Pick<InstalledAppTile, "isRunning" | "isStopped">;

export function appTileStatus({ isRunning, isStopped }: Running, isWakeFailed: boolean): AppTileStatus {
  if (isWakeFailed && !isStopped) return "troubled";
  if (isRunning) return "running";
  return isStopped ? "stopped" : "pending";
}

export const useAppTileStatus = (tile: InstalledAppTile): AppTileStatus =>
  appTileStatus(tile, useWakeFailed(tile.id));

const LABELS: Record<AppTileStatus, string> = {
  running: "Запущено",
  troubled: "В приложении неполадки",
  stopped: "Остановлено",
  pending: "Остановлено",
};

export const appTileStatusLabel = (status: AppTileStatus) => translate(LABELS[status]);

/** The colour of its dot. */
export const APP_STATUS_DOT: Record<AppTileStatus, string> = {
  running: "bg-presence",
  troubled: "bg-destructive",
  stopped: "bg-destructive",
  pending: "bg-faint-foreground",
};
