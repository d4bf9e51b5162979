import { useState } from "react";
import { useAppOp } from "@/entities/apps/operationsStore";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useAppOperations } from "@/features/apps/useAppOperations";

/** So long the list may still call an app stopped that has been started. */
const LAG_MS = 20_000;

export interface AppStart {
  start(): void;
  isStarting: boolean;
  /** The app was started, whatever the list says yet. */
  isAccepted: boolean;
}

/** Starts a stopped app from the place where it will open. `listedAt`: when the service was asked last. */
export function useAppStart(
  appId: string,
  { tile, listedAt }: { tile: InstalledAppTile | null; listedAt: number },
  onStarted: () => void,
): AppStart {
  const { run } = useAppOperations();
  const isStarting = useAppOp(appId)?.kind === "start";
  const [acceptedAt, setAcceptedAt] = useState<number | null>(null);
  const isOutdated = tile?.isRunning || (tile?.isStopped && listedAt > (acceptedAt ?? 0) + LAG_MS);
  if (acceptedAt !== null && isOutdated) setAcceptedAt(null);

  function onSuccess() {
    setAcceptedAt(Date.now());
    onStarted();
  }
  return {
    start: () => void (tile && run(tile.app, tile.name, "start", { onSuccess })),
    isStarting,
    isAccepted: acceptedAt !== null,
  };
}
