import { Refusal } from "../../server/route.ts";
import type { CallLink } from "../calls.ts";
import { newId, newKey } from "../ids.ts";
import type { Thread } from "../records.ts";
import { worldWith } from "../spaces.ts";
import type { World } from "../world.ts";

const LIFE_S = 24 * 3600;

export function createCallLink(
  { calls, clock }: World,
  thread: Thread,
  createdBy: string,
  pageOrigin: string,
  lifeS = LIFE_S,
): CallLink {
  const key = newKey();
  const createdAt = clock.now();
  const link: CallLink = {
    key,
    url: `${pageOrigin}/call/${key}`,
    threadId: thread.id,
    createdAt,
    createdBy,
    expiresAt: createdAt + lifeS * 1000,
  };
  calls.links.set(key, link);
  return link;
}

/** The newest first. */
export const callLinksOf = ({ calls, clock }: World, { id }: Thread): CallLink[] =>
  [...calls.links.values()]
    .filter(({ expiresAt, threadId }) => threadId === id && expiresAt > clock.now())
    .reverse();

/** The thread that a link opens; null: nobody knows the link, or the thread is gone. */
export function placeOfLink(asked: World, key: string) {
  const link = asked.calls.links.get(key);
  const world = link && worldWith(asked, [link.threadId]);
  const thread = world?.threads.get(link?.threadId ?? "");
  if (!link || !world || !thread) return null;
  return { link, thread, world, isExpired: link.expiresAt <= world.clock.now() };
}

export function openLink(asked: World, key: string) {
  const place = placeOfLink(asked, key);
  if (!place || place.isExpired) throw new Refusal(404, "INVITE_KEY_NOT_FOUND");
  return place;
}

/** From now on this person may join the calls of the thread, whatever else he sees of it. */
export function letIn({ calls }: World, { id }: Thread, userId: string, name: string): void {
  const visitors = calls.visitors.get(id) ?? new Map<string, string>();
  calls.visitors.set(id, visitors.set(userId, name));
}

export function letGuestIn(world: World, thread: Thread, name: string): string {
  const id = newId();
  letIn(world, thread, id, name);
  return id;
}
