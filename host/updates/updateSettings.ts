import { asNumber, asRecord } from "../../src/shared/lib/wire/fields.ts";
import { readJson, writeJson } from "../jsonFile.ts";
import type { HostLog } from "../log.ts";

const RELAUNCH_HIDDEN_TTL_MS = 10 * 60 * 1000;

interface LaunchAttempt {
  version: string;
  at: number;
}

interface UpdateSettings {
  /** Updates load by themselves. */
  auto: boolean;
  /** The version whose install began at the last launch. One that failed there isn't tried again. */
  launchAttempt: LaunchAttempt | null;
  /** Nobody saw the application go, so nobody expects its window when it comes back. */
  relaunchHiddenAt: number | null;
}

function sanitizeUpdateSettings(raw: unknown): UpdateSettings {
  const { auto, launchAttempt, relaunchHiddenAt } = asRecord(raw) ?? {};
  const { version, at } = asRecord(launchAttempt) ?? {};
  const attemptedAt = asNumber(at);
  return {
    auto: typeof auto === "boolean" ? auto : true,
    launchAttempt: typeof version === "string" && attemptedAt !== null ? { version, at: attemptedAt } : null,
    relaunchHiddenAt: asNumber(relaunchHiddenAt),
  };
}

export function createUpdateSettingsStore({ file, log }: { file: string; log: HostLog }) {
  let settings = sanitizeUpdateSettings(readJson(file));
  const update = (patch: Partial<UpdateSettings>) => {
    settings = { ...settings, ...patch };
    const reason = writeJson(file, settings);
    if (reason) log("update", "settings write failed", { reason });
    return settings;
  };
  return {
    get: () => settings,
    update,
    /** Counts once, and only shortly after the install. */
    consumeRelaunchHidden(now: number): boolean {
      const { relaunchHiddenAt } = settings;
      if (relaunchHiddenAt === null) return false;
      update({ relaunchHiddenAt: null });
      return now >= relaunchHiddenAt && now - relaunchHiddenAt < RELAUNCH_HIDDEN_TTL_MS;
    },
  };
}

interface Found {
  version: string;
  currentVersion: string;
  launchAttempt: LaunchAttempt | null;
}

/** A version that could not be installed would otherwise restart the application for ever. */
export const shouldInstallAtLaunch = ({ version, currentVersion, launchAttempt }: Found): boolean =>
  launchAttempt?.version !== version || currentVersion === version;
