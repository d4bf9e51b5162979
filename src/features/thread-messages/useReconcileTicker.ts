import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";

type Id = string | number;

export interface ReconcileTickerInputs {
  chatId: Id | null | undefined;
  adapter: ThreadAdapter;
  buildScope: (threadId: Id | null | undefined) => ThreadScope | null;
  isPaginationInFlight: (threadId: Id) => boolean;
  teamId: string | null | undefined;
  enabled: boolean;
  intervalMs?: number;
  coalesceWithinMs?: number;
  lastReactionEventAtRef?: { readonly current: number };
  runDifferenceCatchup?: (threadId: Id, reason: string) => Promise<void>;
}

export function useReconcileTicker(_inputs: ReconcileTickerInputs): void {}
