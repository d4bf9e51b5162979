import { useSyncExternalStore } from "react";
import { useViewerStore } from "@/entities/users/viewerStore";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asRecord } from "@/shared/lib/wire/fields";
import type { PersonId } from "@/shared/lib/wire/ids";

type Counts = ReadonlyMap<string, number>;

const KEY = "qlo.reaction-usage.v1.";
const QUICK_COUNT = 6;
const DEFAULT_QUICK_REACTIONS = ["👍", "❤️", "😂", "🔥", "👌", "🎉", "😮", "👎"];

/** By user, with the list made of it, which must stay the same object while nothing changes. */
const usages = new Map<PersonId | null, { counts: Counts; quick: readonly string[] }>();
const listeners = new Set<() => void>();

/** The emoji that somebody uses most, and then the usual ones. */
export function rankQuickReactions(counts: Counts, limit = QUICK_COUNT): string[] {
  const usualPlace = (emoji: string) => {
    const place = DEFAULT_QUICK_REACTIONS.indexOf(emoji);
    return place < 0 ? DEFAULT_QUICK_REACTIONS.length : place;
  };
  const used = [...counts]
    .sort(([a, countA], [b, countB]) => countB - countA || usualPlace(a) - usualPlace(b))
    .map(([emoji]) => emoji);
  return [...new Set([...used, ...DEFAULT_QUICK_REACTIONS])].slice(0, limit);
}

export function useQuickReactions(): readonly string[] {
  const viewerId = useViewerStore(({ viewer }) => viewer?.uuid ?? null);
  return useSyncExternalStore(subscribe, () => usageOf(viewerId).quick);
}

export function recordReactionUsage(emoji: string): void {
  const viewerId = useViewerStore.getState().viewer?.uuid;
  if (!viewerId) return;
  const counts = new Map(usageOf(viewerId).counts);
  counts.set(emoji, (counts.get(emoji) ?? 0) + 1);
  writeLocalJson(KEY + viewerId, Object.fromEntries(counts));
  usages.set(viewerId, { counts, quick: rankQuickReactions(counts) });
  tellAll();
}

function usageOf(viewerId: PersonId | null) {
  let usage = usages.get(viewerId);
  if (!usage) {
    const counts = viewerId ? parseCounts(readLocalJson(KEY + viewerId)) : new Map<string, number>();
    usage = { counts, quick: rankQuickReactions(counts) };
    usages.set(viewerId, usage);
  }
  return usage;
}

function parseCounts(value: unknown): Counts {
  const counts = new Map<string, number>();
  for (const [emoji, count] of Object.entries(asRecord(value) ?? {})) {
    if (typeof count === "number" && Number.isInteger(count) && count > 0) counts.set(emoji, count);
  }
  return counts;
}

function subscribe(listener: () => void) {
  if (listeners.size === 0) window.addEventListener("storage", followOtherTabs);
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (listeners.size === 0) window.removeEventListener("storage", followOtherTabs);
  };
}

function followOtherTabs({ key }: StorageEvent) {
  if (key !== null && !key.startsWith(KEY)) return;
  usages.clear();
  tellAll();
}

function tellAll() {
  for (const listener of [...listeners]) listener();
}
