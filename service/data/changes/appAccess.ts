/*
 * Manages who may use an installation besides its owner. A share link belongs to a chat; accepting
 * it turns it into a grant that remembers the link's id, and that id later decides whether leaving
 * the chat ends the access. Changes to grants are announced through tellApp, while creating or
 * revoking a link by itself announces nothing here.
 */
import { Refusal } from "../../server/route.ts";
import { type AccessType, appRole, type Installation, peopleOfApp, type ShareLink } from "../apps.ts";
import { newId, newKey } from "../ids.ts";
import type { Thread } from "../records.ts";
import { seesThread } from "../rights.ts";
import { findThread } from "../spaces.ts";
import type { World } from "../world.ts";
import { tellApp } from "./appEvents.ts";

export function setAccess(world: World, installation: Installation, userId: string, type: AccessType): void {
  const grant = installation.grants.get(userId);
  if (!grant) throw new Refusal(404, "APP_USER_NOT_FOUND");
  grant.type = type;
  tellApp(world, installation, "app_access_updated", { user_ids: [userId] });
}

export function endAccess(world: World, installation: Installation, userId: string): void {
  // Collected before the grant is deleted, so that the person who loses access is still among
  // those who are told.
  const people = peopleOfApp(installation);
  if (!installation.grants.delete(userId)) throw new Refusal(404, "APP_USER_NOT_FOUND");
  tellApp(world, installation, "app_share_revoked", { user_id: userId }, people);
}

/** Whoever has left a chat loses the apps that he got there. */
export function endAccessOutside(world: World, userId: string): void {
  for (const installation of world.apps.installations.values()) {
    const linkId = installation.grants.get(userId)?.linkId;
    // Grants without a link, or whose link has been revoked, find nothing here and therefore stay.
    const link = linkId && installation.links.find(({ id }) => id === linkId);
    if (link && !isIn(world, link, userId)) endAccess(world, installation, userId);
  }
}

function isIn(world: World, { target }: ShareLink, userId: string): boolean {
  const thread = findThread(world, target.threadId);
  return thread !== undefined && seesThread(world, thread, userId);
}

/** There is one link for each chat; a new one for the same chat only changes what it gives. */
export function shareApp(
  world: World,
  installation: Installation,
  by: string,
  thread: Thread,
  given: { kind: string; streamId: string | null; type: AccessType; lowersOthers: boolean },
): ShareLink {
  const { kind, lowersOthers, streamId, type } = given;
  let link = installation.links.find(({ target }) => target.threadId === thread.id);
  if (!link) {
    const target = { kind, threadId: thread.id, streamId };
    link = { id: newId(), key: newKey(), type, target, createdBy: by, createdAt: world.clock.now() };
    installation.links.push(link);
  }
  // Sets the type on an old link too. Grants already taken keep theirs unless `lowersOthers` is
  // set; then those from this link that differ get the new type, upwards as well as down.
  link.type = type;
  if (!lowersOthers) return link;
  for (const [userId, grant] of installation.grants) {
    if (grant.linkId === link.id && grant.type !== type) setAccess(world, installation, userId, type);
  }
  return link;
}

/** What was taken through the link stays; its card in the chat no longer opens anything. */
export function revokeLink(world: World, installation: Installation, linkId: string): void {
  const link = installation.links.find(({ id }) => id === linkId);
  if (!link) throw new Refusal(404, "SHARE_LINK_NOT_FOUND");
  // Grants aren't touched: they keep the id of a link that no longer exists, so endAccessOutside
  // passes them over from now on.
  installation.links = installation.links.filter((other) => other !== link);
  const shared = findThread(world, link.target.threadId)?.apps.find(
    ({ share_key }) => share_key === link.key,
  );
  if (shared) shared.share_link_active = false;
}

function findLink({ apps }: World, key: string): { installation: Installation; link: ShareLink } {
  for (const installation of apps.installations.values()) {
    const link = installation.links.find((other) => other.key === key);
    if (link) return { installation, link };
  }
  throw new Refusal(404, "SHARE_KEY_NOT_FOUND");
}

/** Whoever was called into the chat without its history doesn't see the links of that time. */
function isBeforeHistory(world: World, { createdAt, target }: ShareLink, userId: string): boolean {
  const from = findThread(world, target.threadId)?.historyFrom.get(userId);
  // With history from 2000, a link made at 1000 is too old and one made at 2000 is not. Whoever
  // has no such limit sees them all.
  return from !== undefined && createdAt < from.at;
}

export function previewLink(world: World, key: string, userId: string) {
  const { installation, link } = findLink(world, key);
  const hasAccess = appRole(installation, userId) !== null;
  // Whoever has access already may look at the link even after leaving the chat; others must be
  // able to see the thread.
  if (!hasAccess && !isIn(world, link, userId)) throw new Refusal(400, "NOT_A_MEMBER_OF_TARGET");
  return { installation, link, hasAccess, canAccept: !hasAccess && !isBeforeHistory(world, link, userId) };
}

export function acceptLink(world: World, key: string, userId: string): Installation {
  const { hasAccess, installation, link, canAccept } = previewLink(world, key, userId);
  // Must come before the next check, because the owner counts as having access too and would
  // simply get the installation back.
  if (installation.ownerId === userId) throw new Refusal(400, "ALREADY_OWNER");
  // Accepting twice changes nothing: the first grant keeps its type, time and link, and no second
  // event goes out.
  if (hasAccess) return installation;
  if (!canAccept) throw new Refusal(400, "SHARE_LINK_BEFORE_HISTORY");
  installation.grants.set(userId, { type: link.type, at: world.clock.now(), linkId: link.id });
  tellApp(world, installation, "app_shared", { user_id: userId });
  return installation;
}
