import type { CallPresence } from "@/entities/calls/presence";

/** One conversation of a stream, as its card shows it. */
export interface DeckFace {
  id: string;
  title: string;
  preview: string;
  /** Epoch ms; null when nothing was written yet. */
  ts: number | null;
  unread: number;
  /** Null while none runs there. */
  call: CallPresence | null;
}

export interface Deck {
  faces: ReadonlyMap<string, DeckFace>;
  /** Those that wait for the viewer: where people are in a call, then what is unread, the newest first. */
  queue: readonly string[];
  newest: string | null;
}

export function buildDeck(list: readonly DeckFace[]): Deck {
  const byTime = list.toSorted((a, b) => (b.ts ?? 0) - (a.ts ?? 0));
  return {
    faces: new Map(list.map((face) => [face.id, face])),
    queue: [
      ...list.filter(({ call }) => call),
      ...byTime.filter(({ call, unread }) => !call && unread > 0),
    ].map(({ id }) => id),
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

/** The card that the viewer has laid on top. */
export interface LaidCard {
  id: string;
  /** The newest of what waited when the viewer turned to it; null when he merely opened the chat. */
  newestThen: number | null;
}

export const newestWaiting = ({ faces, queue }: Deck) =>
  Math.max(0, ...queue.map((id) => faces.get(id)?.ts ?? 0));

/** When the deck goes back to the newest chat that waits, in ms; null while the viewer's card may stay. */
export function returnDelay(deck: Deck, laid: LaidCard | undefined): number | null {
  const [newest] = deck.queue;
  if (!laid || newest === undefined || newest === laid.id) return null;
  if (laid.newestThen === null || !deck.queue.includes(laid.id)) return 350;
  // Long enough to go through the cards while others write.
  return newestWaiting(deck) > laid.newestThen ? 10_000 : null;
}
