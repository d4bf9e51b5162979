import type { DeckFace } from "@/entities/streams/deckCache";

export interface Deck {
  faces: ReadonlyMap<string, DeckFace>;
  /** Those that wait for the viewer, the newest first. */
  queue: readonly string[];
  newest: string | null;
}

export function buildDeck(list: readonly DeckFace[]): Deck {
  const byTime = list.toSorted((a, b) => (b.ts ?? 0) - (a.ts ?? 0));
  return {
    faces: new Map(list.map((face) => [face.id, face])),
    queue: byTime.filter(({ unread }) => unread > 0).map(({ id }) => id),
    newest: byTime[0]?.id ?? null,
  };
}

/** What was shown last stays on top while it exists. */
export function pickShownCard({ faces, queue, newest }: Deck, lastShown: string | undefined): string | null {
  return lastShown !== undefined && faces.has(lastShown) ? lastShown : (queue[0] ?? newest);
}

/** Goes round the queue; null when there is nothing else in it. */
export function stepCard({ queue }: Deck, current: string | null, direction: 1 | -1): string | null {
  const index = current === null ? -1 : queue.indexOf(current);
  const next = index < 0 ? queue.at(direction > 0 ? 0 : -1) : queue.at((index + direction) % queue.length);
  return next === undefined || next === current ? null : next;
}

/** Where the deck goes by itself once the card on top has been read. */
export function autoAdvanceTarget({ queue }: Deck, current: string | null): string | null {
  return current !== null && queue.includes(current) ? null : (queue[0] ?? null);
}
