import { foldText } from "@/shared/lib/text/foldText";

const normalizeMentionQuery = (text: string) => foldText(text.trim());

/** 0: the name begins with the query, 1: one of its words does, 2: it holds it elsewhere; null: not at all. */
export function mentionMatchRank(name: string, query: string): number | null {
  const wanted = normalizeMentionQuery(query);
  if (!wanted) return 0;
  const known = normalizeMentionQuery(name);
  if (known.startsWith(wanted)) return 0;
  if (known.split(/\s+/).some((word) => word.startsWith(wanted))) return 1;
  return known.includes(wanted) ? 2 : null;
}
