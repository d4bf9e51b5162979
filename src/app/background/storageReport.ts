import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { readLocal } from "@/shared/lib/storage/localStore";

const PERIOD_MS = 5 * 60_000;
const MEBIBYTE = 1_048_576;

/** What the browser keeps for the client, from time to time. */
export function startStorageReport(): () => void {
  void reportStorage();
  const timer = setInterval(reportStorage, PERIOD_MS);
  return () => clearInterval(timer);
}

async function reportStorage(): Promise<void> {
  const estimate = await navigator.storage?.estimate?.().catch(() => null);
  if (!estimate?.quota) return;
  const { usage = 0, quota } = estimate;
  const [usage_mb, quota_mb] = [usage, quota].map((bytes) => Math.round((bytes / MEBIBYTE) * 100) / 100);
  const usage_percent = Math.round((usage / quota) * 100);
  telemetry.setContext("storage", { usage_mb, quota_mb, usage_percent });
  telemetry.setTag("cache.idb_usage_mb", String(usage_mb));
  telemetry.setTag("cache.idb_quota_pct", String(usage_percent));
  if (readLocal("qlo:perf:log") === "1")
    console.info(`[storage] ${usage_mb} MB / ${quota_mb} MB (${usage_percent}% used)`);
}
