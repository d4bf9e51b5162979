import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";

/** An app has a name in each language of the market: one that holds the query, if it can be in the reader's language. */
export function pickCatalogName(names: Record<string, string>, query = "", language = "ru"): string {
  const all = Object.entries(names).sort(([one], [other]) => (one < other ? -1 : 1));
  const text = query.trim();
  const matching = all.filter(([, name]) => matchesSearchText(name, text));
  const offered = matching.length > 0 ? matching : all;
  for (const wanted of [language, "ru", "en"]) {
    const found = offered.find(([code]) => code.startsWith(wanted));
    if (found) return found[1];
  }
  return offered[0]?.[1] ?? "";
}
