import type { QueryClient } from "@tanstack/react-query";
import { ApiError } from "@/shared/lib/http/ApiError";
import { asRecord } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { bridgeCache } from "./cache";
import { type BridgeStop, parseInstallationState } from "./records";

const STOPPED: BridgeStop = { isStopped: true, stoppedBy: null, stopReason: null };

/** The app behind a bridge stands still, as the refusal of a request to that bridge tells. */
export function readBridgeStop(error: unknown): { bridgeId: string; installation: BridgeStop } | null {
  if (!(error instanceof ApiError) || error.errorCode !== "INSTALLATION_STOPPED") return null;
  const [, segment] = /\/bridges\/([^/?#]+)/.exec(error.url) ?? [];
  const bridgeId = segment && normalizeWireId(decodeURIComponent(segment));
  if (!bridgeId) return null;
  // Whoever refuses for this reason needn't say so once more.
  const told = parseInstallationState({ is_stopped: true, ...asRecord(asRecord(error.body)?.data) });
  return { bridgeId, installation: told ?? STOPPED };
}

/** Whatever was asked of a bridge: from then on its screens say why nothing reaches the outside. */
export function followBridgeStops(client: QueryClient): () => void {
  const see = ({ action }: { action: { type: string; error?: unknown } }) => {
    const stop = action.type === "error" || action.type === "failed" ? readBridgeStop(action.error) : null;
    if (stop) bridgeCache.setInstallationState(client, stop.bridgeId, stop.installation);
  };
  const stopQueries = client.getQueryCache().subscribe((event) => event.type === "updated" && see(event));
  const stopMutations = client
    .getMutationCache()
    .subscribe((event) => event.type === "updated" && see(event));
  return () => {
    stopQueries();
    stopMutations();
  };
}
