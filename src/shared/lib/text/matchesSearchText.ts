/** Ignores letter case; a missing value matches only an empty query. */
export function matchesSearchText(value: string | null | undefined, query: string): boolean {
  return (value ?? "").toLocaleLowerCase("ru").includes(query.toLocaleLowerCase("ru"));
}
