import type { World } from "../data/world.ts";
import { signPath } from "./jwt.ts";

/** An address on the media port that needs no token and answers 403 once it has expired. */
export function signAddress(world: World, path: string, lifeMs = 15 * 60_000) {
  const expires = Math.round(world.clock.now() + lifeMs);
  return { url: `${world.mediaUrl ?? ""}${path}?${signPath(path, expires)}`, expires_date: expires };
}
