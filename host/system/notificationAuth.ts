/** What macOS calls it, by the numbers of its states: allowed fully, for a trial, for a short while. */
const STATUSES = ["notDetermined", "denied", "authorized", "authorized", "authorized"] as const;
type AuthorizationStatus = (typeof STATUSES)[number] | "unavailable";

const DEFAULT_TIMEOUT_MS = 3000;

interface ProbeOptions {
  platform: NodeJS.Platform;
  timeoutMs?: number;
  /** The native module, which only macOS has. Its answer is -1 when there is nobody to ask. */
  load(): { getAuthorizationStatus(): Promise<number> };
}

/** macOS reports a notification as shown when the user has forbidden it, so the system is asked directly. */
export function createNotificationAuthProbe({
  platform,
  timeoutMs = DEFAULT_TIMEOUT_MS,
  load,
}: ProbeOptions): () => Promise<AuthorizationStatus> {
  let native: ReturnType<typeof load> | null | undefined;

  async function askSystem(): Promise<AuthorizationStatus> {
    if (native === undefined) {
      // One that can't be loaded isn't tried again.
      native = null;
      native = load();
    }
    return STATUSES[Number(await native?.getAuthorizationStatus())] ?? "unavailable";
  }

  return async () => {
    if (platform !== "darwin") return "unavailable";
    let timer: NodeJS.Timeout | undefined;
    // Nothing obliges the system to answer.
    const tooLate = new Promise<AuthorizationStatus>((resolve) => {
      timer = setTimeout(resolve, timeoutMs, "unavailable");
    });
    return Promise.race([askSystem().catch(() => "unavailable" as const), tooLate]).finally(() =>
      clearTimeout(timer),
    );
  };
}
