import type { World } from "../data/world.ts";
import { Refusal } from "../server/route.ts";

const WHILE_MS = 60_000;

/** Refuses what has been tried too often in the last minute, and says when it can be tried again. */
export function refuseHaste({ clock }: World, attempts: readonly number[], most: number, code: string): void {
  const first = attempts.at(-most);
  const wait = first === undefined ? 0 : first + WHILE_MS - clock.now();
  if (wait > 0) throw new Refusal(429, code, { headers: { "retry-after": String(Math.ceil(wait / 1000)) } });
}
