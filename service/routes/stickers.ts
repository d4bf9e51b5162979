/*
 * Serves the sticker packs: browsing, installing, ordering and suggesting them, and checking a
 * sticker before it is sent. The handlers that work on one named pack get it through packOf, so
 * the rule on who may open a pack lives there. A person's installed packs are a list of ids in
 * world.installedPacks, and that list is also his order. Handlers never edit the list in place;
 * they build a new one and give it to settle, which stores it and publishes the change.
 */
import type { Json, StickerPack } from "../data/records.ts";
import { packView, stickerView } from "../data/views/stickers.ts";
import type { World } from "../data/world.ts";
import { type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { idOf, idsOf, pageOf } from "./input.ts";

/**
 * Decides what the catalog lists and nothing more. A blocked pack can still be opened through
 * packOf, so install has to check isBlocked for itself.
 */
const isPublic = (pack: StickerPack) => pack.publishedAt !== null && !pack.isBlocked;

/**
 * Finds the pack by short name if the path has a name, else by id. Names are lowered before an
 * exact comparison, so a stored shortName with capitals would never match.
 */
function packOf({ world, params, userId }: Call): StickerPack {
  const name = params.name?.toLowerCase();
  const pack = name
    ? [...world.stickerPacks.values()].find(({ shortName }) => shortName === name)
    : world.stickerPacks.get(idOf(params.pack) ?? "");
  // An unpublished pack answers others with the same 404 as a missing one, so its existence isn't
  // given away. The author gets it.
  if (!pack || (pack.publishedAt === null && pack.authorId !== userId)) {
    throw new Refusal(404, "STICKER_PACK_NOT_FOUND");
  }
  return pack;
}

function page(query: URLSearchParams, list: readonly Json[]): Json {
  const { items, next } = pageOf(query, list, 30, 100);
  return { items, next_cursor: next };
}

const installedOf = (world: World, userId: string) => world.installedPacks.get(userId) ?? [];

/** The installed packs in the person's order, then his own that he hasn't installed. */
function minePacks(world: World, userId: string): StickerPack[] {
  const installed = installedOf(world, userId);
  // Packs that are installed are left out here, so an author who installed his own pack doesn't
  // get it twice.
  const own = [...world.stickerPacks.values()].filter(
    ({ authorId, id }) => authorId === userId && !installed.includes(id),
  );
  // An installed id whose pack no longer exists yields an empty list, which flatMap drops.
  return [...installed.flatMap((id) => world.stickerPacks.get(id) ?? []), ...own];
}

/**
 * Replaces the whole list and tells the person's own channel the new one. Changes must come
 * through here, or his other sessions would keep the old order.
 */
function settle({ world, userId }: Call, packIds: string[]): void {
  world.installedPacks.set(userId, packIds);
  world.publisher.tell(userId, "team:user", "sticker_packs_updated", { pack_ids: packIds });
}

function catalog({ world, userId, query }: Call): unknown {
  const wanted = query.get("query")?.trim().toLowerCase() ?? "";
  // Title and short name are joined, so the search text may stand in either of them.
  const packs = [...world.stickerPacks.values()].filter(
    (pack) => isPublic(pack) && `${pack.title} ${pack.shortName}`.toLowerCase().includes(wanted),
  );
  return page(
    query,
    packs.map((pack) => packView(world, pack, userId)),
  );
}

function install(call: Call): unknown {
  const pack = packOf(call);
  if (pack.isBlocked) throw new Refusal(400, "STICKER_PACK_BLOCKED");
  // The id is taken out before it is appended, so the list holds it once. Installing a again in
  // [a, b, c] gives [b, c, a].
  const others = installedOf(call.world, call.userId).filter((id) => id !== pack.id);
  settle(call, [...others, pack.id]);
  return packView(call.world, pack, call.userId);
}

function order(call: Call): unknown {
  const wanted = idsOf(call.body.pack_ids) ?? [];
  const installed = installedOf(call.world, call.userId);
  const isSame = wanted.length === installed.length && wanted.every((id) => installed.includes(id));
  if (!isSame) throw new Refusal(400, "INVALID_STICKER_PACK_ORDER");
  settle(call, wanted);
  return { pack_ids: wanted };
}

function suggest({ world, userId, query }: Call): unknown {
  // Drops the variation selector, which changes only how an emoji is drawn. Both sides of the
  // comparison go through this, so a heart with it matches a heart without it.
  const plain = (text: string) => text.replaceAll("\uFE0F", "");
  const emoji = plain(query.get("emoji") ?? "");
  if (!/\p{Extended_Pictographic}/u.test(emoji)) throw new Refusal(400, "INVALID_EMOJI");
  // Blocked packs stay in the person's own list but give no suggestions, as stickerToSend would
  // refuse their stickers.
  const stickers = minePacks(world, userId)
    .filter(({ isBlocked }) => !isBlocked)
    .flatMap((pack) => pack.stickers)
    .filter(({ emojis }) => emojis.some((other) => plain(other) === emoji));
  return page(
    query,
    stickers.map((sticker) => stickerView(world, sticker)),
  );
}

const stickers = { feature: "stickers" } as const;

export const stickerRoutes: Route[] = [
  route("GET", "/sticker-packs/catalog", catalog, stickers),
  route(
    "GET",
    "/sticker-packs/mine",
    ({ world, userId, query }) =>
      page(
        query,
        minePacks(world, userId).map((pack) => packView(world, pack, userId)),
      ),
    stickers,
  ),
  route("PUT", "/sticker-packs/mine/order", order, stickers),
  route(
    "GET",
    "/sticker-packs/by-name/:name",
    (call) => packView(call.world, packOf(call), call.userId),
    stickers,
  ),
  route("GET", "/sticker-packs/:pack", (call) => packView(call.world, packOf(call), call.userId), stickers),
  route(
    "GET",
    "/sticker-packs/:pack/stickers",
    (call) =>
      page(
        call.query,
        packOf(call).stickers.map((sticker) => stickerView(call.world, sticker)),
      ),
    stickers,
  ),
  route("PUT", "/sticker-packs/:pack/installation", install, stickers),
  route(
    "DELETE",
    "/sticker-packs/:pack/installation",
    (call) => {
      const { id } = packOf(call);
      settle(
        call,
        installedOf(call.world, call.userId).filter((other) => other !== id),
      );
      return NO_CONTENT;
    },
    stickers,
  ),
  route("GET", "/stickers/suggestions", suggest, stickers),
];

/** The sticker that somebody sends, if he may. */
export function stickerToSend(world: World, userId: string, id: unknown): Json {
  // The feature is checked here too, because this function is called with no route of this table
  // around it.
  if (world.missingFeatures.has("stickers") || !world.mediaUrl)
    throw new Refusal(400, "STICKER_NOT_SUPPORTED");
  const wanted = idOf(id);
  if (!wanted || !/^[0-9a-f-]{36}$/.test(wanted)) throw new Refusal(400, "INVALID_STICKER_ID");
  // Goes through all packs, not just the person's, so that a sticker he may not use is told apart
  // from one that doesn't exist.
  for (const pack of world.stickerPacks.values()) {
    const sticker = pack.stickers.find((other) => other.id === wanted);
    if (!sticker) continue;
    // An author may send from his pack without installing it, published or not; a block stops him
    // as well.
    const isOwn = installedOf(world, userId).includes(pack.id) || pack.authorId === userId;
    if (!isOwn || pack.isBlocked) throw new Refusal(400, "STICKER_NOT_AVAILABLE");
    return stickerView(world, sticker);
  }
  throw new Refusal(400, "STICKER_NOT_FOUND");
}
