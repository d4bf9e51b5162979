import { useSyncExternalStore } from "react";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { onDropPendingWrites } from "@/shared/lib/storage/debouncedJsonStorage";
import { readLocalJson } from "@/shared/lib/storage/localStore";
import { asNumber, asRecord, asText, withoutAbsent } from "@/shared/lib/wire/fields";

export interface CardChoice {
  kind: "action" | "list" | "poll" | "rating";
  blockIndex: number;
  id: string;
  value?: number;
  base?: number;
}

export interface CardUserStateEntry {
  /** The revision of the card that the answers belong to. */
  rev: number;
  /** What was typed, by field id. */
  form?: Record<string, string>;
  /** The answer that the app has taken. */
  submitted?: { choice: CardChoice; at: number };
  touchedAt: number;
}

type Entries = Map<string, CardUserStateEntry>;

const STORAGE_KEY = "qlo.card.userState.v1";
const WRITE_DELAY_MS = 400;
const MAX_ENTRIES = 200;
const MAX_BYTES = 262_144;
const MAX_VALUE_LENGTH = 4000;

let loaded: Entries | null = null;
const unwritten = new Set<string>();
let isWipePending = false;
let timer: ReturnType<typeof setTimeout> | undefined;
let isFlushedOnLeave = false;
const listeners = new Set<() => void>();

/** On a card that everybody sees the same way there is nothing of one's own to remember. */
export function useCardUserState(
  messageId: string,
  rev: number,
  isPersonal: boolean,
): CardUserStateEntry | undefined {
  return useSyncExternalStore(isPersonal ? subscribe : subscribeToNothing, () =>
    isPersonal ? getCardUserStateEntry(messageId, rev) : undefined,
  );
}

export function getCardUserStateEntry(messageId: string, rev: number): CardUserStateEntry | undefined {
  const entry = entries().get(messageId);
  return entry?.rev === rev ? entry : undefined;
}

export function setCardFormValue(
  messageId: string,
  rev: number,
  fieldId: string,
  value: string,
  now: number,
): void {
  const current = getCardUserStateEntry(messageId, rev);
  if (current?.submitted || isOutdated(messageId, rev)) return;
  const form = { ...current?.form, [fieldId]: value.slice(0, MAX_VALUE_LENGTH) };
  change(messageId, { rev, form, touchedAt: now });
  clearTimeout(timer);
  timer = setTimeout(flushCardUserState, WRITE_DELAY_MS);
  flushOnLeave();
}

export function recordCardSubmission(messageId: string, rev: number, choice: CardChoice, now: number): void {
  if (isOutdated(messageId, rev)) return;
  const form = getCardUserStateEntry(messageId, rev)?.form;
  change(messageId, withoutAbsent({ rev, form, submitted: { choice, at: now }, touchedAt: now }));
  flushCardUserState();
}

/** For a sign-out: these answers are private. */
export function wipeCardUserState(): void {
  entries().clear();
  unwritten.clear();
  isWipePending = true;
  notify();
  flushCardUserState();
}

/** For an account switch, which empties the storage itself. */
export function discardPendingCardUserStateWrites(): void {
  clearTimeout(timer);
  unwritten.clear();
  isWipePending = false;
}

export function flushCardUserState(): void {
  clearTimeout(timer);
  if (isWipePending) {
    isWipePending = false;
    unwritten.clear();
    try {
      localStorage.removeItem(STORAGE_KEY);
    } catch (error) {
      console.error("qloCardUserState: не удалось стереть личные ответы на карточки при выходе", error);
    }
    return;
  }
  if (!unwritten.size) return;
  const merged = withUnwritten(readStored());
  unwritten.clear();
  loaded = merged;
  const size = merged.size;
  dropOldest(merged, MAX_ENTRIES);
  write(merged);
  if (merged.size < size) notify();
}

function entries(): Entries {
  if (!loaded) {
    loaded = readStored();
    window.addEventListener("storage", followOtherTab);
  }
  return loaded;
}

function followOtherTab({ key }: StorageEvent): void {
  if (!loaded || (key !== STORAGE_KEY && key !== null)) return;
  loaded = withUnwritten(readStored());
  notify();
}

/** Other tabs write the same key, so only what was changed here is laid over what they wrote. */
function withUnwritten(stored: Entries): Entries {
  for (const messageId of unwritten) {
    const mine = entries().get(messageId);
    const theirs = stored.get(messageId);
    // A newer card, or an answer that the app has taken meanwhile, outlives what was only typed here.
    const isOver =
      mine &&
      theirs &&
      (theirs.rev > mine.rev || (theirs.rev === mine.rev && theirs.submitted && !mine.submitted));
    if (mine && !isOver) stored.set(messageId, mine);
  }
  return stored;
}

function change(messageId: string, entry: CardUserStateEntry): void {
  entries().set(messageId, entry);
  unwritten.add(messageId);
  notify();
}

function isOutdated(messageId: string, rev: number): boolean {
  return (entries().get(messageId)?.rev ?? rev) > rev;
}

function write(next: Entries): void {
  try {
    let text = JSON.stringify(Object.fromEntries(next));
    while (text.length * 2 > MAX_BYTES && next.size > 1) {
      dropOldest(next, next.size - 1);
      text = JSON.stringify(Object.fromEntries(next));
    }
    if (next.size) localStorage.setItem(STORAGE_KEY, text);
    else localStorage.removeItem(STORAGE_KEY);
  } catch (error) {
    console.warn("qloCardUserState: не удалось записать localStorage", error);
  }
}

function dropOldest(next: Entries, limit: number): void {
  if (next.size <= limit) return;
  const byAge = [...next].sort(([, a], [, b]) => a.touchedAt - b.touchedAt);
  for (const [messageId] of byAge.slice(0, next.size - limit)) next.delete(messageId);
}

function readStored(): Entries {
  const stored: Entries = new Map();
  for (const [messageId, value] of Object.entries(asRecord(readLocalJson(STORAGE_KEY)) ?? {})) {
    const entry = readCardUserStateEntry(value);
    if (entry) stored.set(messageId, entry);
  }
  return stored;
}

export function readCardUserStateEntry(value: unknown): CardUserStateEntry | null {
  const record = asRecord(value);
  const rev = asNumber(record?.rev);
  const touchedAt = asNumber(record?.touchedAt);
  if (!record || rev === null || touchedAt === null) return null;
  const fields = asRecord(record.form);
  const form =
    fields &&
    Object.fromEntries(
      Object.entries(fields).filter((field): field is [string, string] => asText(field[1]) !== null),
    );
  const submitted = record.submitted === undefined ? undefined : readSubmission(record.submitted);
  if (submitted === null) return null;
  return withoutAbsent({ rev, form: form ?? undefined, submitted, touchedAt });
}

function readSubmission(value: unknown): CardUserStateEntry["submitted"] | null {
  const record = asRecord(value);
  const choice = asRecord(record?.choice);
  const at = asNumber(record?.at);
  const kind = (["action", "list", "poll", "rating"] as const).find((known) => known === choice?.kind);
  const blockIndex = asNumber(choice?.blockIndex);
  const id = asText(choice?.id);
  const [amount, base] = [choice?.value, choice?.base].map((number) =>
    number === undefined ? undefined : asNumber(number),
  );
  if (at === null || !kind || blockIndex === null || id === null || amount === null || base === null)
    return null;
  return { choice: withoutAbsent({ kind, blockIndex, id, value: amount, base }), at };
}

function flushOnLeave(): void {
  if (isFlushedOnLeave) return;
  isFlushedOnLeave = true;
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") flushCardUserState();
  });
  window.addEventListener("pagehide", flushCardUserState);
}

function notify(): void {
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

const subscribeToNothing = () => () => {};

registerResetStep(wipeCardUserState, "typed");
onDropPendingWrites(discardPendingCardUserStateWrites);
