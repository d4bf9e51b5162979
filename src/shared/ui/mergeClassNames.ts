import { createTailwindMerge } from "tailwind-merge";
import { MERGE_CONFIG } from "./classGroups";

const merge = createTailwindMerge(() => MERGE_CONFIG);

/** Joins class texts. Of two classes that set the same property under the same conditions the later one stays. */
export function mergeClassNames(...parts: (string | false | null | undefined)[]): string {
  return merge(parts.filter(Boolean).join(" "));
}
