import { create } from "zustand";

interface WakeState {
  /** By installation, epoch ms. */
  readyAt: Readonly<Record<string, number>>;
  failedAt: Readonly<Record<string, number>>;
  /** Rises whenever the events of apps begin to be heard: some may have been missed. */
  joins: number;
}

/** What became of the sleeping apps that somebody wanted to open. */
export const useInstallationWakeStore = create<WakeState>()(() => ({
  readyAt: {},
  failedAt: {},
  joins: 0,
}));

const { setState } = useInstallationWakeStore;

export const noteReady = (id: string) =>
  setState(({ readyAt }) => ({ readyAt: { ...readyAt, [id]: Date.now() } }));
export const noteFailed = (id: string) =>
  setState(({ failedAt }) => ({ failedAt: { ...failedAt, [id]: Date.now() } }));
export const noteJoin = () => setState(({ joins }) => ({ joins: joins + 1 }));

export function isWakeFailed({ readyAt, failedAt }: WakeState, id: string): boolean {
  const failed = failedAt[id];
  return failed !== undefined && (readyAt[id] ?? 0) < failed;
}

export const useWakeFailed = (id: string) => useInstallationWakeStore((state) => isWakeFailed(state, id));

/**
 * What an app that was asked to wake at `startedAt` has come to. A failure is only ever told by an event, and what was
 * told before the question says nothing.
 */
export function wakeOutcome({ readyAt, failedAt }: WakeState, id: string, startedAt: number) {
  const ready = readyAt[id] ?? 0;
  const failed = failedAt[id] ?? 0;
  if (ready >= startedAt && ready >= failed) return "awake";
  return failed >= startedAt ? "failed" : "waking";
}
