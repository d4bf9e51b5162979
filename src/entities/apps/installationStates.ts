import type { InstallationAction } from "./api";
import type { ImageRebuild, Installation, InstallationHealth } from "./records";

const RUNNING_STATUSES = new Set(["running", "started", "active", "up"]);
const STOPPED_STATUSES = new Set(["stopped", "stop", "down", "exited", "paused", "inactive"]);

/** So long an app may look ill after its start. */
const HEALTH_GRACE_MS = 90_000;

type State = Pick<Installation, "isStopped" | "status">;

export const isRunningStatus = ({ status = "" }: State) => RUNNING_STATUSES.has(status.toLowerCase());

const hasStoppedStatus = ({ status = "" }: State) => STOPPED_STATUSES.has(status.trim().toLowerCase());

export const isInstallationStopped = (installation: State) =>
  installation.isStopped ?? hasStoppedStatus(installation);

/** The app runs, though its host still calls it stopped. */
export const isRunningDespiteStatus = (installation: State) =>
  installation.isStopped === false && hasStoppedStatus(installation);

/** Whether the list shows that this was done. A restart leaves no trace there. */
export function isActionSeen(action: InstallationAction, before: Installation, now: Installation): boolean {
  if (action === "update") return now.version !== before.version;
  const isStopped = isInstallationStopped(now);
  return isStopped === (action === "stop") && isStopped !== isInstallationStopped(before);
}

/** Why it stands still, where that is known. */
export function stopInfo(installation: Installation) {
  const { stopReason: reason, stoppedBy = null } = installation;
  return reason && isInstallationStopped(installation) ? { reason, stoppedBy } : null;
}

export function isHealthStarting({ state, since }: InstallationHealth, now = Date.now()): boolean {
  const age = since === null ? -1 : now - since;
  return state === "UNHEALTHY" && age >= 0 && age < HEALTH_GRACE_MS;
}

/** What is being prepared right now. */
export function activeRebuild({ imageRebuild }: Pick<Installation, "imageRebuild">): ImageRebuild | null {
  return imageRebuild && imageRebuild.finishedAt === null ? imageRebuild : null;
}
