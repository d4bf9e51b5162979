import { personId } from "./memberNumbers.ts";
import type { World } from "./world.ts";

/** People whom a text addresses; "all" for everybody. */
export function mentionsIn(world: World, text: string | null): string[] {
  const found =
    text?.matchAll(/@\[(?:(?:user|digital_user|agent):([^\]\s]+)|all)\]|(?<!\S)@all(?![\w-])/g) ?? [];
  return [...found].map(([, id]) => (id ? personId(world, id) : "all"));
}

/** What is said to the people whom a text addresses. */
export const withoutMentions = (text: string | null): string =>
  (text ?? "").replace(/@\[[^\]]+\][\s,]*/g, "");
