import type { MessageReaction } from "@/entities/messages/records";

export interface ReactionGroup {
  emoji: string;
  /** The earliest first. */
  reactions: MessageReaction[];
}

/** The most used first; equal ones in the order in which they appeared. */
export function groupReactions(reactions: readonly MessageReaction[]): ReactionGroup[] {
  const groups = new Map<string, MessageReaction[]>();
  for (const given of reactions) {
    groups.set(given.reaction, [...(groups.get(given.reaction) ?? []), given]);
  }
  return [...groups]
    .map(([emoji, given]) => ({
      emoji,
      reactions: given.toSorted((a, b) => a.reactionDate - b.reactionDate),
    }))
    .sort((a, b) => b.reactions.length - a.reactions.length);
}

/** What has come since the last drawing. */
export interface ReactionNews {
  counts: ReadonlyMap<string, number>;
  /** Emoji that weren't there before. */
  entered: ReadonlySet<string>;
  /** How often more people took each emoji: a new number lets it beat once. */
  beats: ReadonlyMap<string, number>;
  grown: ReadonlySet<string>;
}

export function firstReactionNews(groups: readonly ReactionGroup[]): ReactionNews {
  return { counts: countsOf(groups), entered: new Set(), beats: new Map(), grown: new Set() };
}

/** The same object when no count has changed. */
export function nextReactionNews(known: ReactionNews, groups: readonly ReactionGroup[]): ReactionNews {
  const counts = countsOf(groups);
  const isSame =
    counts.size === known.counts.size &&
    [...counts].every(([emoji, count]) => known.counts.get(emoji) === count);
  if (isSame) return known;
  const grown = [...counts].filter(([emoji, count]) => count > (known.counts.get(emoji) ?? 0));
  const beats = new Map(known.beats);
  for (const [emoji] of grown) {
    if (known.counts.has(emoji)) beats.set(emoji, (beats.get(emoji) ?? 0) + 1);
  }
  return {
    counts,
    beats,
    entered: new Set(grown.map(([emoji]) => emoji).filter((emoji) => !known.counts.has(emoji))),
    grown: new Set(grown.map(([emoji]) => emoji)),
  };
}

const countsOf = (groups: readonly ReactionGroup[]) =>
  new Map(groups.map(({ emoji, reactions }) => [emoji, reactions.length]));
