import { create } from "zustand";

type NetworkQuality = "good" | "fair" | "poor" | "lost";

interface CallNetwork {
  /** False outside of calls. */
  active: boolean;
  quality: NetworkQuality;
  rttMs: number | null;
  lossPct: number | null;
  reconnecting: boolean;
  /** What the user says doesn't arrive. */
  stalled: boolean;
}

interface CallNetworkState extends CallNetwork {
  patch(change: Partial<CallNetwork>): void;
  reset(): void;
}

const IDLE: CallNetwork = {
  active: false,
  quality: "good",
  rttMs: null,
  lossPct: null,
  reconnecting: false,
  stalled: false,
};

/** How well the line of the running call is. */
export const useCallNetworkStore = create<CallNetworkState>()((set) => ({
  ...IDLE,
  patch: (change) => set(change),
  reset: () => set(IDLE),
}));

const QUALITIES: Record<string, NetworkQuality> = { good: "fair", poor: "poor", lost: "lost" };

/** The media server's "good" is one below its best, and it knows none at first. */
export const toCallNetworkQuality = (quality: string): NetworkQuality => QUALITIES[quality] ?? "good";

export const isWeakQuality = (quality: NetworkQuality): boolean => quality === "poor" || quality === "lost";

/** The other end reports about every five seconds what it has received. */
const MISSED_SAMPLES = 6;

/** Takes the time of the last report with each sample, or null while there is nothing to report. */
export function createStallDetector(): (reportTimestamp: number | null) => boolean {
  let last: number | null = null;
  let repeats = 0;
  return (reportTimestamp) => {
    repeats = reportTimestamp !== null && reportTimestamp === last ? repeats + 1 : 0;
    last = reportTimestamp;
    return repeats >= MISSED_SAMPLES;
  };
}
