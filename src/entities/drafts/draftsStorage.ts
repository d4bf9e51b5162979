import { debouncedJsonStorage } from "@/shared/lib/storage/debouncedJsonStorage";
import { forgetWords, keepWords, readWords } from "@/shared/lib/storage/keptWords";
import { readLocalJson } from "@/shared/lib/storage/localStore";
import { asNumber, asRecord, type WireRecord } from "@/shared/lib/wire/fields";

export type Drafts<Draft> = Readonly<Record<string, Draft>>;

interface DraftsStorageOptions<Draft> {
  key: string;
  maxDrafts: number;
  parse(stored: WireRecord): Draft | null;
  /** Another window has written, or a sign-out there has removed everything. */
  onChangedElsewhere(drafts: Drafts<Draft>): void;
}

const WRITE_DELAY_MS = 500;
/** A window that writes in the same moment may not see yet what has changed here, and puts the old back. */
const SETTLE_MS = 2000;

interface Unsettled<Draft> {
  change: Draft | Removal;
  isWritten?: boolean;
}

interface Removal {
  isRemoved: true;
  /** Of the draft that it ends: another window may have begun the next one since. */
  updatedAt: number;
}
const isRemoval = (change: object): change is Removal => "isRemoved" in change;
const removal = (updatedAt: number): Removal => ({ isRemoved: true, updatedAt });

/** Another window may have gone on writing meanwhile, or have ended the draft. */
function isOutdated<Draft extends { updatedAt: number }>(
  { change, isWritten }: Unsettled<Draft>,
  stored: Draft | undefined,
): boolean {
  if (!stored) return Boolean(isWritten);
  // Of the same words more may be known there by now.
  const isSame = isWritten && !isRemoval(change) && change.updatedAt === stored.updatedAt;
  return isSame || change.updatedAt < stored.updatedAt;
}

/**
 * Drafts that all windows of the browser keep under one key. A write changes only what this window has changed:
 * the rest is read anew at that moment, or a window left open would put old drafts back.
 */
export function createDraftsStorage<Draft extends { updatedAt: number }>({
  key,
  maxDrafts,
  parse,
  onChangedElsewhere,
}: DraftsStorageOptions<Draft>) {
  /** By draft key. */
  const unsettled = new Map<string, Unsettled<Draft>>();
  const storage = debouncedJsonStorage<object>(WRITE_DELAY_MS, () => {
    for (const [draftKey, known] of unsettled) {
      known.isWritten = true;
      setTimeout(() => unsettled.get(draftKey) === known && unsettled.delete(draftKey), SETTLE_MS);
    }
  });

  const read = (): Drafts<Draft> => {
    const stored = asRecord(asRecord(asRecord(readLocalJson(key))?.state)?.drafts) ?? {};
    const drafts: Record<string, Draft> = {};
    for (const [draftKey, value] of Object.entries(stored)) {
      const record = asRecord(value);
      const draft = record && parse(record);
      if (draft) drafts[draftKey] = draft;
    }
    for (const [draftKey, own] of unsettled) {
      if (isOutdated(own, drafts[draftKey])) continue;
      if (isRemoval(own.change)) delete drafts[draftKey];
      else drafts[draftKey] = own.change;
    }
    return keepNewest(drafts, maxDrafts);
  };

  // The storage turns its value into text when it writes.
  const latest = { toJSON: () => ({ state: { drafts: read() }, version: 0 }) };

  window.addEventListener("storage", (event) => {
    // No key: the whole storage was emptied.
    if (event.key !== null && event.key !== key) return;
    if (event.newValue === null) {
      unsettled.clear();
      storage.removeItem(key);
    } else if (unsettled.size > 0) {
      storage.setItem(key, latest);
    }
    onChangedElsewhere(read());
  });

  /** What a killed browser has lost. Nothing goes that was typed while the database was asked. */
  const restore = async () => {
    const words = await readWords(`${key}:`);
    const known = read();
    let isChanged = false;
    for (const [draftKey, { value }] of words) {
      const record = asRecord(value);
      const change = record && (isRemoval(record) ? removal(asNumber(record.updatedAt) ?? 0) : parse(record));
      if (!change) continue;
      const knownAt = known[draftKey]?.updatedAt ?? 0;
      const isNews = isRemoval(change)
        ? knownAt > 0 && knownAt <= change.updatedAt
        : change.updatedAt > knownAt;
      if (!isNews) continue;
      unsettled.set(draftKey, { change });
      isChanged = true;
    }
    if (!isChanged) return;
    storage.setItem(key, latest);
    onChangedElsewhere(read());
  };
  const restored = restore().catch(() => {});

  return {
    restored,
    read,
    /** Undefined removes the one that was there `before`, as far as this window knows. */
    write(draftKey: string, draft: Draft | undefined, before?: Draft) {
      const change = draft ?? removal(before?.updatedAt ?? Date.now());
      unsettled.set(draftKey, { change });
      // At once, so that what was sent is no draft again after a crash.
      keepWords(`${key}:${draftKey}`, change);
      storage.setItem(key, latest);
    },
    /** At once: an account switch drops what is still waiting to be written. */
    clear() {
      unsettled.clear();
      void forgetWords(`${key}:`);
      storage.removeItem(key);
    },
  };
}

export function keepNewest<Draft extends { updatedAt: number }>(
  drafts: Drafts<Draft>,
  maxDrafts: number,
): Drafts<Draft> {
  const all = Object.entries(drafts);
  const excess = all.length - maxDrafts;
  if (excess <= 0) return drafts;
  return Object.fromEntries(all.sort(([, a], [, b]) => a.updatedAt - b.updatedAt).slice(excess));
}
