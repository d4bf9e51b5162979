import { foldText } from "./foldText";

/** A missing value matches only an empty query. */
export function matchesSearchText(value: string | null | undefined, query: string): boolean {
  return foldText(value ?? "").includes(foldText(query));
}
