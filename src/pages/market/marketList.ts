/*
 * Derives the market's list of tags from the catalog and filters the catalog by tag and search
 * text. Both functions compare tags by tagKey, so the key of a tag from marketTags is what
 * findInMarket expects as its tag. Neither changes the apps it is given.
 */
import { appDisplayName } from "@/entities/apps/addresses";
import { tagKey, tagLabel } from "@/entities/apps/appTags";
import type { CatalogApp } from "@/entities/apps/records";
import { foldText } from "@/shared/lib/text/foldText";

export interface MarketTag {
  key: string;
  label: string;
}

/** Those of most apps first. */
export function marketTags(apps: readonly CatalogApp[]): MarketTag[] {
  const found = new Map<string, MarketTag & { count: number }>();
  for (const tag of apps.flatMap(({ tags }) => tags)) {
    const key = tagKey(tag);
    const label = tagLabel(tag);
    // The first spelling met gives the label, with its first letter raised; later tags of the same
    // key only add to the count.
    const known = found.get(key) ?? { key, label: label.charAt(0).toUpperCase() + label.slice(1), count: 0 };
    found.set(key, { ...known, count: known.count + 1 });
  }
  // Equal counts fall back to the label: counts of 2 for B, 5 for C and 2 for A give C, A, B.
  return [...found.values()].sort((a, b) => b.count - a.count || (a.label < b.label ? -1 : 1));
}

export function findInMarket(
  apps: readonly CatalogApp[],
  { query, tag }: { query: string; tag: string | null },
): CatalogApp[] {
  // A blank query leaves no words, and every() on an empty list is true, so the tag alone then
  // decides.
  const words = foldText(query).split(/\s+/).filter(Boolean);
  return apps.filter((app) => {
    if (tag !== null && !app.tags.some((own) => tagKey(own) === tag)) return false;
    const text = foldText([appDisplayName(app), app.author?.name, app.description].join("\n"));
    return words.every((word) => text.includes(word));
  });
}
