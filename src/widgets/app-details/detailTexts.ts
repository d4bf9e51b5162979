/*
 * Puts the facts about an installed app into short words: dates, version, id, running state and
 * health. The functions keep no state, and the date helpers build on two shared pieces of format.
 * Health depends on the current time, which a caller may pass in to get a repeatable answer.
 */
import {
  isHealthStarting,
  isRunningDespiteStatus,
  isRunningStatus,
} from "@/entities/apps/installationStates";
import type { Installation, InstallationHealth } from "@/entities/apps/records";
import { type AppTileStatus, appTileStatusLabel } from "@/features/apps/tileStatus";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { translate } from "@/shared/lib/i18n/translate";

const DAY = { day: "numeric", month: "short", year: "numeric" } as const;
const TIME = { hour: "2-digit", minute: "2-digit" } as const;

export const formatDetailDate = (time: number) => formatDate(time, DAY);
export const formatDetailDateTime = (time: number) => formatDate(time, { ...DAY, ...TIME });
export const formatHealthSince = (time: number) =>
  formatDate(time, { day: "numeric", month: "short", ...TIME });

/**
 * "2.1" becomes "v2.1", while "V2.1" stays as it is.
 */
export const formatVersion = (version: string) => (/^v/i.test(version) ? version : `v${version}`);

/** Both ends are enough to tell ids apart. */
export const shortenId = (id: string) => (id.length > 22 ? `${id.slice(0, 8)}…${id.slice(-6)}` : id);

/** A status that only its host knows is shown as the host words it. */
export function installationStatusText(app: Installation, status: AppTileStatus): string {
  // Trouble goes first, or an app whose status still says running would hide it.
  if (status === "troubled") return appTileStatusLabel(status);
  // Has to come before the stopped words: an app can run although its status says "stopped".
  if (isRunningDespiteStatus(app) || isRunningStatus(app)) return appTileStatusLabel("running");
  const word = app.status?.trim();
  if (!word) return translate("Неизвестно");
  // Only the comparison ignores case; an unknown word is returned trimmed, in its own spelling.
  return ["stopped", "exited", "down"].includes(word.toLowerCase()) ? appTileStatusLabel("stopped") : word;
}

interface HealthLook {
  tone: "ok" | "warning" | "muted";
  text: string;
}

export function healthLook(health: InstallationHealth, now = Date.now()): HealthLook {
  const { state, since } = health;
  switch (state) {
    case "HEALTHY":
      return { tone: "ok", text: translate("Работает") };
    case "NO_CHECK":
      return { tone: "muted", text: translate("Без проверки") };
    case "NO_DATA":
      return { tone: "muted", text: translate("Нет данных о здоровье") };
    case "UNHEALTHY":
      // A failure that counts as a start stays muted, so an app that has just been launched raises
      // no warning.
      if (isHealthStarting(health, now)) return { tone: "muted", text: translate("Запускается") };
      return {
        tone: "warning",
        text:
          since === null
            ? translate("Не отвечает")
            : translate("Не отвечает с {{since}}", { since: formatHealthSince(since) }),
      };
  }
}
