import { foldText } from "@/shared/lib/text/foldText";

/** For command lists whose items are known by key or id: only the words a person sees are searched. */
export function filterByKeywords(_value: string, search: string, keywords: string[] = []): number {
  const wanted = foldText(search.trim());
  return keywords.some((keyword) => foldText(keyword).includes(wanted)) ? 1 : 0;
}
