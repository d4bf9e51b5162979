import { asNumber, asRecord, asText } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";

const CHANNEL = "qlo-realtime-events-v1";

/** An event of a topic that this browser caused: its other tabs need not wait for the service's own. */
export interface BroadcastEvent {
  topic: string;
  event: string;
  payload: unknown;
}

type Handler = (event: BroadcastEvent) => void;

interface Relay {
  channel: BroadcastChannel;
  senderId: MemberId;
  sent: number;
}

const handlers = new Set<Handler>();
let relay: Relay | null = null;

export function postRealtimeBroadcast({ topic, event, payload }: BroadcastEvent): void {
  const open = openRelay();
  if (!open) return;
  open.sent++;
  try {
    open.channel.postMessage({
      topic,
      event,
      payload,
      senderId: open.senderId,
      seq: open.sent,
      ts: Date.now(),
    });
  } catch (error) {
    console.error("[realtime-broadcast] postMessage failed", error);
  }
}

export function subscribeRealtimeBroadcast(handler: Handler): () => void {
  openRelay();
  handlers.add(handler);
  return () => {
    handlers.delete(handler);
  };
}

function openRelay(): Relay | null {
  if (relay || typeof BroadcastChannel === "undefined") return relay;
  const random = Math.random().toString(36).slice(2, 10).padEnd(8, "0");
  const channel = new BroadcastChannel(CHANNEL);
  relay = { channel, senderId: `${Date.now().toString(36)}-${random}`, sent: 0 };
  channel.onmessage = ({ data }: MessageEvent<unknown>) => receive(data);
  return relay;
}

function receive(data: unknown): void {
  const wire = asRecord(data);
  const senderId = asText(wire?.senderId);
  const topic = asText(wire?.topic);
  const event = asText(wire?.event);
  const isStamped = asNumber(wire?.seq) !== null && asNumber(wire?.ts) !== null;
  if (!wire || senderId === null || topic === null || event === null || !isStamped) return;
  if (!("payload" in wire) || senderId === relay?.senderId) return;
  for (const handler of [...handlers]) {
    try {
      handler({ topic, event, payload: wire.payload });
    } catch (error) {
      console.error("[realtime-broadcast] handler threw", error);
    }
  }
}
