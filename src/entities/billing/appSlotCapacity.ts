import type { SubscriptionState } from "./records";

/** How many more apps a plan lets run. */
export type AppSlotCapacity =
  | { kind: "unknown" }
  /** Without a term no app runs. */
  | { kind: "none" }
  | { kind: "full" }
  | { kind: "free"; free: number };

export function appSlotCapacity(
  state: Pick<SubscriptionState, "term" | "limits"> | null | undefined,
  running: number,
): AppSlotCapacity {
  if (!state) return { kind: "unknown" };
  if (!state.term) return { kind: "none" };
  const { maxRunningApps } = state.limits;
  if (maxRunningApps <= 0) return { kind: "unknown" };
  return running >= maxRunningApps ? { kind: "full" } : { kind: "free", free: maxRunningApps - running };
}

export const isAppSlotBlocked = ({ kind }: AppSlotCapacity) => kind === "full" || kind === "none";
