const CATEGORIES = ["realtime", "lifecycle", "cache", "auth", "ws", "pwa"] as const;
export type DiagnosticsCategory = (typeof CATEGORIES)[number];

export interface DiagnosticsEntry {
  category: DiagnosticsCategory;
  event: string;
  timestamp: number;
  /** Only in development: it may name people and chats. */
  data?: unknown;
}

type DiagnosticsSink = (category: DiagnosticsCategory, event: string, data?: unknown) => void;

const CAPACITY = 200;
const ring: DiagnosticsEntry[] = [];
let oldest = 0;
let sink: DiagnosticsSink | null = null;

const logTo = (category: DiagnosticsCategory) => (event: string, data?: unknown) => {
  const entry: DiagnosticsEntry = { category, event, timestamp: Date.now() };
  if (import.meta.env.DEV && data !== undefined) entry.data = data;
  ring[oldest] = entry;
  oldest = (oldest + 1) % CAPACITY;
  try {
    sink?.(category, event, data);
  } catch {
    // Diagnostics never disturb what they watch.
  }
  if (import.meta.env.MODE === "development") console.debug(`[${category}] ${event}`, data);
};

/** What happened lately in this page, for reports about problems. */
export const diagnosticsLog = {
  realtime: logTo("realtime"),
  lifecycle: logTo("lifecycle"),
  cache: logTo("cache"),
  auth: logTo("auth"),
  ws: logTo("ws"),
  pwa: logTo("pwa"),
};

/** Oldest first. */
export function readDiagnostics(): DiagnosticsEntry[] {
  return [...ring.slice(oldest), ...ring.slice(0, oldest)];
}

/** The one place that also gets every entry, with its data. */
export function setDiagnosticsSink(next: DiagnosticsSink | null): void {
  sink = next;
}
