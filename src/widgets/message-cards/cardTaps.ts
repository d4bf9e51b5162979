import { useEffect, useReducer } from "react";
import { create } from "zustand";
import type { CardChoice } from "@/entities/messages/cardAnswersStore";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { CardEntry } from "./cardFields";

/** So long an app may take to show on its card what was chosen there. */
const TAP_LOCK_MS = 15_000;
const MAX_CARDS = 300;

interface Lock {
  /** Of the card as it was then: a change of it is the answer. */
  fingerprint: string;
  lockedAt: number;
}

interface CardForm {
  entries: Readonly<Record<string, CardEntry>>;
  /** The revision of the card that was answered with them: the next one begins anew. */
  sentWithRev?: number;
}

/** By message. They outlive their rows, which are unmounted while one scrolls. */
interface TapState {
  locks: ReadonlyMap<string, Lock>;
  choices: ReadonlyMap<string, CardChoice>;
  /** What was entered into cards that everybody sees the same way. */
  forms: ReadonlyMap<string, CardForm>;
}

const NOTHING: TapState = { locks: new Map(), choices: new Map(), forms: new Map() };
const useTaps = create<TapState>()(() => NOTHING);
registerResetStep(() => useTaps.setState(NOTHING));

function withEntry<Value>(map: ReadonlyMap<string, Value>, key: string, value?: Value): Map<string, Value> {
  const next = new Map(map);
  next.delete(key);
  if (value === undefined) return next;
  const [oldest] = next.keys();
  if (oldest !== undefined && next.size >= MAX_CARDS) next.delete(oldest);
  return next.set(key, value);
}

export interface CardTapLock {
  tapLocked: boolean;
  /** Also when the lock is over, until the app or the next choice says otherwise. */
  localChoice: CardChoice | undefined;
  registerTap(choice: CardChoice): void;
  releaseTap(): void;
}

/** After a choice the card waits for the app to answer. */
export function useCardTapLock(messageId: string, fingerprint: string): CardTapLock {
  const lock = useTaps(({ locks }) => locks.get(messageId));
  const localChoice = useTaps(({ choices }) => choices.get(messageId));
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const isOutdated = lock !== undefined && lock.fingerprint !== fingerprint;
  const lockedUntil = lock && !isOutdated ? lock.lockedAt + TAP_LOCK_MS : 0;

  useEffect(() => {
    if (isOutdated) useTaps.setState(({ locks }) => ({ locks: withEntry(locks, messageId) }));
  }, [isOutdated, messageId]);
  useEffect(() => {
    const left = lockedUntil - Date.now();
    if (left <= 0) return;
    const timer = setTimeout(redraw, left + 20);
    return () => clearTimeout(timer);
  }, [lockedUntil]);

  return {
    tapLocked: Date.now() < lockedUntil,
    localChoice,
    registerTap: (choice) =>
      useTaps.setState(({ locks, choices }) => ({
        locks: withEntry(locks, messageId, { fingerprint, lockedAt: Date.now() }),
        choices: withEntry(choices, messageId, choice),
      })),
    releaseTap: () =>
      useTaps.setState(({ locks, choices }) => ({
        locks: withEntry(locks, messageId),
        choices: withEntry(choices, messageId),
      })),
  };
}

const NO_ENTRIES: CardForm["entries"] = {};

const entriesAt = (form: CardForm | undefined, rev: number): CardForm["entries"] =>
  form && (form.sentWithRev ?? rev) === rev ? form.entries : NO_ENTRIES;

/** What was entered into a card. It outlives the answers of others, which change the card too: see `enteredUpon`. */
export const useSharedCardEntries = (messageId: string, rev: number): CardForm["entries"] =>
  useTaps(({ forms }) => entriesAt(forms.get(messageId), rev));

export function setSharedCardEntry(messageId: string, rev: number, fieldId: string, entry: CardEntry): void {
  useTaps.setState(({ forms }) => {
    const entries = { ...entriesAt(forms.get(messageId), rev), [fieldId]: entry };
    return { forms: withEntry(forms, messageId, { entries }) };
  });
}

export function markSharedFormSent(messageId: string, rev: number): void {
  useTaps.setState(({ forms }) => {
    const form = forms.get(messageId);
    return form ? { forms: withEntry(forms, messageId, { ...form, sentWithRev: rev }) } : {};
  });
}
