import type { Room } from "livekit-client";
import { createStallDetector, toCallNetworkQuality, useCallNetworkStore } from "./networkStore";

const EVERY_MS = 2000;

interface MicStatsSample {
  rttMs: number | null;
  lossPct: number | null;
  reportTimestamp: number | null;
}

/** Measures the line while the room is held; returns the stop. */
export function startNetworkSampling(room: Room, isHeld: () => boolean): () => void {
  const { patch } = useCallNetworkStore.getState();
  const { localParticipant } = room;
  patch({
    active: true,
    reconnecting: false,
    quality: toCallNetworkQuality(localParticipant.connectionQuality),
  });
  const isStalled = createStallDetector();
  const sample = async () => {
    const { lossPct, reportTimestamp, rttMs } = await readMicStats(room);
    if (!isHeld()) return;
    const isOpen = localParticipant.isMicrophoneEnabled;
    const hasStalled = isStalled(isOpen ? reportTimestamp : null);
    patch({ rttMs: rttMs ?? signalRtt(room), lossPct, stalled: !navigator.onLine || hasStalled });
  };
  void sample();
  const timer = setInterval(sample, EVERY_MS);
  return () => clearInterval(timer);
}

function signalRtt({ engine }: Room): number | null {
  const { rtt } = engine.client;
  return rtt > 0 ? Math.round(rtt) : null;
}

/** What the other end says of the user's own sound. */
async function readMicStats({ localParticipant }: Room): Promise<MicStatsSample> {
  const sample: MicStatsSample = { rttMs: null, lossPct: null, reportTimestamp: null };
  const [publication] = localParticipant.audioTrackPublications.values();
  const report = await publication?.track?.getRTCStatsReport().catch(() => undefined);
  report?.forEach(({ fractionLost, roundTripTime, timestamp, type }) => {
    if (type !== "remote-inbound-rtp") return;
    sample.rttMs = typeof roundTripTime === "number" ? Math.round(roundTripTime * 1000) : null;
    sample.lossPct = typeof fractionLost === "number" ? Math.round(fractionLost * 1000) / 10 : null;
    sample.reportTimestamp = timestamp;
  });
  return sample;
}
