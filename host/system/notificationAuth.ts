import type { AuthorizationStatus } from "./notificationRules.ts";

interface NotificationAuth {
  /** A number of the system; -1 when there is nobody to ask. */
  getAuthorizationStatus(): Promise<number>;
}

const DEFAULT_TIMEOUT_MS = 3000;
const STATUSES: AuthorizationStatus[] = [
  ...(["notDetermined", "denied"] as const),
  // Fully, for a trial, for a short while.
  ...(["authorized", "authorized", "authorized"] as const),
];

const mapAuthorizationStatus = (code: unknown): AuthorizationStatus =>
  STATUSES[Number(code)] ?? "unavailable";

interface ProbeOptions {
  platform: NodeJS.Platform;
  timeoutMs?: number;
  /** The native module, which only macOS has. */
  load(): NotificationAuth;
}

/** macOS reports a notification as shown when the user has forbidden it, so the system is asked directly. */
export function createNotificationAuthProbe({
  platform,
  timeoutMs = DEFAULT_TIMEOUT_MS,
  load,
}: ProbeOptions) {
  const available = platform === "darwin";
  let native: NotificationAuth | null | undefined;

  async function askSystem(): Promise<AuthorizationStatus> {
    if (native === undefined) {
      native = null;
      native = load();
    }
    return native ? mapAuthorizationStatus(await native.getAuthorizationStatus()) : "unavailable";
  }

  async function probe(): Promise<AuthorizationStatus> {
    if (!available) return "unavailable";
    let timer: NodeJS.Timeout | undefined;
    // Nothing obliges the system to answer.
    const tooLate = new Promise<AuthorizationStatus>((resolve) => {
      timer = setTimeout(() => resolve("unavailable"), timeoutMs);
    });
    return Promise.race([askSystem().catch(() => "unavailable" as const), tooLate]).finally(() =>
      clearTimeout(timer),
    );
  }
  return { available, probe };
}
