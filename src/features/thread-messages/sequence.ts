import type { ThreadMessage } from "@/entities/messages/records";

type Sequenced = Pick<ThreadMessage, "sequence">;

/** How many of the newest sequences are looked through for a hole. */
const SEED_DEPTH = 5;

type SequenceVerdict = "apply" | "duplicate" | "gap";

/** How far the messages of a thread have come, so that a missing one is noticed. */
export interface SequenceTracker {
  last(threadId: string): number | undefined;
  /** Never goes back. */
  advance(threadId: string, sequence: number | null | undefined): void;
  classify(threadId: string, sequence: number | null | undefined): SequenceVerdict;
  /** All threads, when none is named. */
  reset(threadId?: string): void;
}

export function createSequenceTracker(): SequenceTracker {
  const known = new Map<string, number>();
  return {
    last: (threadId) => known.get(threadId),
    advance(threadId, sequence) {
      if (!isSequence(sequence)) return;
      known.set(threadId, Math.max(sequence, known.get(threadId) ?? sequence));
    },
    classify(threadId, sequence) {
      const last = known.get(threadId);
      if (!isSequence(sequence) || last === undefined) return "apply";
      if (sequence <= last) return "duplicate";
      return sequence === last + 1 ? "apply" : "gap";
    },
    reset(threadId) {
      if (threadId === undefined) known.clear();
      else known.delete(threadId);
    },
  };
}

/**
 * Where to go on from when only the cached messages are known: below the deepest hole among the newest ones,
 * as what belongs there may have been missed.
 */
export function seedSequenceFromCacheHead(messages: readonly Sequenced[]): number | undefined {
  const newest = [...new Set(messages.map(({ sequence }) => sequence).filter(isSequence))]
    .sort((a, b) => b - a)
    .slice(0, SEED_DEPTH + 1);
  return newest.findLast((sequence, at) => at === 0 || (newest[at - 1] ?? 0) - sequence > 1);
}

export function highestSequence(messages: readonly Sequenced[]): number | undefined {
  let highest: number | undefined;
  for (const { sequence } of messages) {
    if (isSequence(sequence) && sequence > (highest ?? Number.NEGATIVE_INFINITY)) highest = sequence;
  }
  return highest;
}

const isSequence = (value: number | null | undefined): value is number => Number.isFinite(value);
