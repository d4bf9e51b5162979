import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { readLocal } from "@/shared/lib/storage/localStore";

let isMarked = false;

/** Called when the client has drawn itself first. */
export function markTimeToInteractive(): void {
  const tti_ms = Math.round(performance.now());
  if (isMarked || tti_ms <= 0) return;
  isMarked = true;
  telemetry.setContext("performance", { tti_ms });
  telemetry.setTag("cache.tti_ms", String(tti_ms));
  if (readLocal("qlo:perf:log") === "1") console.info(`[tti] ${tti_ms} ms`);
}
