import type { UpdateRequest, UpdateState } from "../../src/shared/lib/desktop/contract.ts";
import { asNumber, asRecord } from "../../src/shared/lib/wire/fields.ts";
import type { HostLog } from "../log.ts";

const UPDATE_FIRST_CHECK_DELAY_MS = 15_000;
const UPDATE_CHECK_INTERVAL_MS = 10 * 60 * 1000;
const UPDATE_RECHECK_MIN_MS = 2 * 60 * 1000;
/** Until the network is back. */
const UPDATE_WAKE_CHECK_DELAY_MS = 10_000;

/** What the controller uses of electron-updater. */
export interface UpdateClient {
  autoDownload: boolean;
  autoInstallOnAppQuit: boolean;
  logger: Record<"info" | "warn" | "error" | "debug", (message: unknown) => void> | null;
  on(event: string, listener: (details: unknown) => void): unknown;
  checkForUpdates(): Promise<{ downloadPromise?: Promise<unknown> | null } | null>;
  downloadUpdate(): Promise<unknown>;
  quitAndInstall(isSilent: boolean, isForceRunAfter: boolean): void;
}

interface UpdateControllerOptions {
  /** Null in a build that no feed belongs to. */
  client: UpdateClient | null;
  currentVersion: string;
  auto?: boolean;
  log: HostLog;
  onState(state: UpdateState): void;
  onBeforeInstall(): void;
}

type Change = Omit<UpdateState, "currentVersion" | "auto">;

export type UpdateController = ReturnType<typeof createUpdateController>;

export function createUpdateController(options: UpdateControllerOptions) {
  const { client, currentVersion, log, onState, onBeforeInstall } = options;
  let { auto = true } = options;
  let state: UpdateState = { status: client ? "idle" : "unsupported", currentVersion, auto };
  let lastCheckAt = Number.NEGATIVE_INFINITY;
  const listeners = new Set<(state: UpdateState) => void>();

  function change(next: Change) {
    state = { ...next, currentVersion, auto };
    onState(state);
    for (const listener of [...listeners]) listener(state);
  }
  const is = (...statuses: UpdateState["status"][]) => statuses.includes(state.status);

  if (client) {
    client.autoDownload = auto;
    client.autoInstallOnAppQuit = true;
    client.logger = loggerFor(log);
    client.on("checking-for-update", () => {
      if (!is("ready", "available")) change({ status: "checking" });
    });
    client.on("update-not-available", () => {
      if (!is("ready")) change({ status: "latest", checkedAt: Date.now() });
    });
    client.on("update-available", (found) => {
      const version = versionOf(found);
      change(auto ? { status: "downloading", ...version, percent: 0 } : { status: "available", ...version });
    });
    client.on("download-progress", (progress) => {
      const percent = clampPercent(asRecord(progress)?.percent);
      if (is("downloading") && state.percent === percent) return;
      change({ status: "downloading", ...versionOf(state), percent });
    });
    client.on("update-downloaded", (found) => {
      change({ status: "ready", ...versionOf(state), ...versionOf(found) });
    });
    client.on("error", (error) => {
      // A failed later check doesn't take back what was found.
      if (!is("ready", "available")) {
        change({ status: "error", message: errorText(error), checkedAt: Date.now() });
      }
    });
  }

  async function check(): Promise<UpdateState> {
    if (!client || is("checking", "downloading", "ready")) return state;
    lastCheckAt = Date.now();
    try {
      const found = await client.checkForUpdates();
      // A failed download also comes as an event.
      found?.downloadPromise?.catch(() => {});
    } catch (error) {
      log("update", "check failed", { reason: errorText(error) });
    }
    return state;
  }

  function checkSoon() {
    if (Date.now() - lastCheckAt >= UPDATE_RECHECK_MIN_MS) void check();
  }

  function download(): UpdateState {
    if (!client || !is("available")) return state;
    change({ status: "downloading", ...versionOf(state), percent: 0 });
    client.downloadUpdate().catch((error) => log("update", "download failed", { reason: errorText(error) }));
    return state;
  }

  return {
    get state() {
      return state;
    },
    start() {
      if (!client) return;
      setTimeout(checkSoon, UPDATE_FIRST_CHECK_DELAY_MS);
      setInterval(checkSoon, UPDATE_CHECK_INTERVAL_MS);
    },
    check,
    checkSoon,
    checkAfterWake() {
      if (client) setTimeout(checkSoon, UPDATE_WAKE_CHECK_DELAY_MS);
    },
    /** The version that can be installed before anything opens; null when the feed is slow. */
    async checkAtLaunch(timeoutMs: number): Promise<string | null> {
      if (!client || !auto) return null;
      const found = check().then(() => (is("downloading", "ready") && state.version) || null);
      const tooLate = new Promise<null>((resolve) => setTimeout(resolve, timeoutMs, null));
      return Promise.race([found, tooLate]);
    },
    download,
    setAuto(next: boolean): UpdateState {
      auto = next;
      if (client) client.autoDownload = next;
      if (next && is("available")) return download();
      change(state);
      return state;
    },
    /** False when there is nothing to install. */
    install({ silent = false } = {}): boolean {
      if (!client || !is("ready")) return false;
      log("update", "install", { version: state.version, silent });
      onBeforeInstall();
      client.quitAndInstall(silent, true);
      return true;
    },
    subscribe(listener: (state: UpdateState) => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

export const readyVersion = ({ status, version = "" }: UpdateState): string | null =>
  status === "ready" ? version : null;

export function parseUpdateRequest(value: unknown): UpdateRequest | null {
  const { op, enabled } = asRecord(value) ?? {};
  if (op === "get" || op === "check" || op === "download" || op === "install") return { op };
  return op === "set-auto" && typeof enabled === "boolean" ? { op, enabled } : null;
}

/** A download would fill the file: one line for each tenth of it. */
export function createUpdateStateLog(log: HostLog): (state: UpdateState) => void {
  let lastKey = "";
  return ({ status, version, percent, message, auto }) => {
    if (status === "checking") return;
    const isDownload = status === "downloading";
    const key = isDownload
      ? `${status}:${Math.floor((percent ?? 0) / 10)}`
      : `${status}:${version ?? ""}:${message ?? ""}`;
    if (key === lastKey) return;
    lastKey = key;
    log("update", status, { version, ...(isDownload && { percent }), message, auto });
  };
}

function loggerFor(log: HostLog): UpdateClient["logger"] {
  const isRoutine = (text: string) =>
    /^(Checking for update|Update for version .* is not available)/s.test(text);
  return {
    info: (message) => !isRoutine(String(message)) && log("update", String(message)),
    warn: (message) => log("update", `warn ${message}`),
    error: (message) => log("update", `error ${message}`),
    debug: () => {},
  };
}

function versionOf(details: unknown): { version?: string } {
  const version = asRecord(details)?.version;
  return typeof version === "string" ? { version } : {};
}

const clampPercent = (value: unknown): number => Math.min(100, Math.max(0, Math.round(asNumber(value) ?? 0)));

const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error));
