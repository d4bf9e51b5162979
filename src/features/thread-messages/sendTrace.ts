/** What became of a reply that was sent from here. To see it, set `__qloDebugEnabled` and call `__qloSendTrace()`. */
export interface SendTraceEntry {
  clientId: string;
  threadId: string;
  replyToId: string;
  optimisticInsertAt: number;
  serverId: string | null;
  serverAckAt: number | null;
  wsEchoAt: number | null;
  wsEchoSource: EchoSource | null;
  finalState: "pending" | "present" | "replaced" | "missing";
}

export type EchoSource = "direct" | "broadcast";

declare global {
  interface Window {
    __qloSendTrace?: () => SendTraceEntry[];
  }
}

const RING_LIMIT = 20;

let entries: SendTraceEntry[] = [];
/** Events that came before the answer of their own request. */
const unmatchedEchoes = new Map<string, { at: number; source: EchoSource }>();

export function traceSendStart(send: {
  clientId: string;
  threadId: string;
  replyToId: string | null | undefined;
  at: number;
}): void {
  const { clientId, threadId, replyToId, at } = send;
  if (!isTracing() || !replyToId) return;
  window.__qloSendTrace = readSendTrace;
  entries = [
    ...entries.slice(1 - RING_LIMIT),
    {
      clientId,
      threadId,
      replyToId,
      optimisticInsertAt: at,
      serverId: null,
      serverAckAt: null,
      wsEchoAt: null,
      wsEchoSource: null,
      finalState: "pending",
    },
  ];
}

export function traceSendAck({
  clientId,
  serverId,
  at,
}: {
  clientId: string;
  serverId: string;
  at: number;
}): void {
  const entry = isTracing() && entries.find((known) => known.clientId === clientId);
  if (!entry) return;
  entry.serverId = serverId;
  entry.serverAckAt = at;
  const echo = unmatchedEchoes.get(serverId);
  unmatchedEchoes.delete(serverId);
  if (echo) noteEcho(entry, echo.at, echo.source);
}

export function traceSendEcho({
  serverId,
  at,
  source,
}: {
  serverId: string;
  at: number;
  source: EchoSource;
}): void {
  if (!isTracing()) return;
  const entry = entries.find((known) => known.serverId === serverId);
  if (entry) {
    noteEcho(entry, at, source);
    return;
  }
  unmatchedEchoes.set(serverId, { at, source });
  const [oldest] = unmatchedEchoes.keys();
  if (unmatchedEchoes.size > RING_LIMIT && oldest !== undefined) unmatchedEchoes.delete(oldest);
}

export function traceSendFinal(clientId: string, state: SendTraceEntry["finalState"]): void {
  const entry = isTracing() && entries.find((known) => known.clientId === clientId);
  if (entry) entry.finalState = state;
}

/** From the oldest to the newest. */
export function readSendTrace(): SendTraceEntry[] {
  return isTracing() ? entries.map((entry) => ({ ...entry })) : [];
}

function noteEcho(entry: SendTraceEntry, at: number, source: EchoSource): void {
  if (entry.wsEchoAt !== null) return;
  entry.wsEchoAt = at;
  entry.wsEchoSource = source;
}

function isTracing(): boolean {
  return typeof window !== "undefined" && "__qloDebugEnabled" in window && Boolean(window.__qloDebugEnabled);
}
