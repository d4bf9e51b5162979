/** For command lists whose items are known by key or id: only the words a person sees are searched. */
export function filterByKeywords(_value: string, search: string, keywords: string[] = []): number {
  const wanted = search.trim().toLowerCase();
  return keywords.some((keyword) => keyword.toLowerCase().includes(wanted)) ? 1 : 0;
}
