import type { HostLog } from "../log.ts";
import type { UpdateController } from "./updateController.ts";

/** Without the main window's page nobody hears messages and calls. */
const LAUNCH_HIDDEN_MAX_WAIT_MS = 3 * 60 * 1000;
export const LAUNCH_INSTALL_STALL_MS = 60_000;

type EndReason = "skipped" | "error" | "install-refused" | "install-stalled" | "hidden-timeout";

export interface UpdateSplash {
  setProgress(percent: number): void;
  setInstalling(): void;
  focus(): void;
  close(): void;
  onClosed(handler: () => void): void;
}

interface LaunchUpdateOptions {
  version: string;
  hidden: boolean;
  updates: Pick<UpdateController, "state" | "subscribe" | "install">;
  createSplash(version: string): UpdateSplash;
  onInstall(attempt: { version: string; relaunchHidden: boolean }): void;
  /** The update ended without an install. */
  openMain(end: { revealed: boolean; reason: EndReason }): void;
  log: HostLog;
}

export interface LaunchGate {
  /** Shows what it does. False: it has ended, so the main window is the one to show. */
  reveal(): boolean;
}

/** Installs a version before the main window opens. */
export function startLaunchUpdate(options: LaunchUpdateOptions): LaunchGate {
  const { version, hidden, updates, createSplash, onInstall, openMain, log } = options;
  let revealed = !hidden;
  let phase: "waiting" | "installing" | "ended" = "waiting";
  let splash: UpdateSplash | null = null;
  let unsubscribe = () => {};

  function end(reason: EndReason) {
    if (phase !== "waiting") return;
    phase = "ended";
    unsubscribe();
    log("update", "launch done", { reason, version });
    const last = splash;
    splash = null;
    last?.close();
    openMain({ revealed, reason });
  }

  function giveUp(reason: EndReason) {
    if (phase !== "installing") return;
    phase = "waiting";
    end(reason);
  }

  function showSplash() {
    const shown = createSplash(version);
    splash = shown;
    shown.onClosed(() => {
      if (splash === shown) splash = null;
      end("skipped");
    });
    if (updates.state.status === "downloading") shown.setProgress(updates.state.percent ?? 0);
  }

  function follow() {
    if (phase !== "waiting") return;
    const { status, percent = 0, version: ready = version } = updates.state;
    if (status === "downloading") splash?.setProgress(percent);
    if (status === "error") end("error");
    if (status !== "ready") return;
    phase = "installing";
    splash?.setInstalling();
    onInstall({ version: ready, relaunchHidden: !revealed });
    if (updates.install({ silent: !revealed })) {
      setTimeout(giveUp, LAUNCH_INSTALL_STALL_MS, "install-stalled");
    } else {
      giveUp("install-refused");
    }
  }

  log("update", "launch install", { version, hidden });
  if (revealed) showSplash();
  else setTimeout(() => !revealed && end("hidden-timeout"), LAUNCH_HIDDEN_MAX_WAIT_MS);
  unsubscribe = updates.subscribe(follow);
  follow();

  return {
    reveal() {
      if (phase === "ended") return false;
      revealed = true;
      if (splash) splash.focus();
      else if (phase === "waiting") showSplash();
      return true;
    },
  };
}
