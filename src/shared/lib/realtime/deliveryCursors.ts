import { readTab, removeTab, writeTab } from "../storage/tabStore";
import { asNumber, asRecord } from "../wire/fields";
import { parseJson } from "../wire/parseJson";

/**
 * The last event that this tab got on each messages topic. A page that loads again within ten minutes
 * asks the service to go on from there.
 */
interface Cursor {
  seq: number;
  at: number;
}

const KEY = "qlo.ws.delivery.v1";
const LIFETIME_MS = 10 * 60_000;
const CAPACITY = 40;
const WRITE_EVERY_MS = 1000;

let cursors: Map<string, Cursor> | null = null;
let isDirty = false;
let isListening = false;
let writeTimer: ReturnType<typeof setTimeout> | undefined;

export const isSequence = (value: unknown): value is number => Number.isInteger(value) && Number(value) >= 0;

export function readDeliveryCursor(topic: string): number | null {
  const cursor = load().get(topic);
  return cursor && Date.now() - cursor.at <= LIFETIME_MS ? cursor.seq : null;
}

export function recordDeliveryCursor(topic: string, seq: number): void {
  if (!isSequence(seq)) return;
  const known = load();
  known.set(topic, { seq: Math.max(seq, known.get(topic)?.seq ?? 0), at: Date.now() });
  if (known.size > CAPACITY) {
    const [oldest] = [...known].reduce((a, b) => (b[1].at < a[1].at ? b : a));
    known.delete(oldest);
  }
  save();
}

/** Also backwards: the service has begun to count anew. */
export function resetDeliveryCursor(topic: string, seq: number): void {
  if (!isSequence(seq)) return;
  load().set(topic, { seq, at: Date.now() });
  save();
}

export function dropDeliveryCursor(topic: string): void {
  if (load().delete(topic)) save();
}

/** For a sign-out or an account change. */
export function clearDeliveryCursors(): void {
  clearTimeout(writeTimer);
  writeTimer = undefined;
  isDirty = false;
  cursors = new Map();
  removeTab(KEY);
}

function load(): Map<string, Cursor> {
  if (cursors) return cursors;
  cursors = new Map();
  const stored = asRecord(parseJson(readTab(KEY)));
  for (const [topic, value] of Object.entries(stored ?? {})) {
    const { seq, at } = asRecord(value) ?? {};
    if (isSequence(seq) && asNumber(at) !== null) cursors.set(topic, { seq, at: Number(at) });
  }
  return cursors;
}

function save(): void {
  isDirty = true;
  writeBeforeLeaving();
  if (writeTimer) return;
  write();
  writeTimer = setTimeout(() => {
    writeTimer = undefined;
    write();
  }, WRITE_EVERY_MS);
}

function write(): void {
  if (!isDirty) return;
  isDirty = false;
  // The copy in memory serves this page, also where nothing can be written.
  writeTab(KEY, JSON.stringify(Object.fromEntries(load())));
}

function writeBeforeLeaving(): void {
  if (isListening || typeof document === "undefined") return;
  isListening = true;
  window.addEventListener("pagehide", write);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) write();
  });
}
