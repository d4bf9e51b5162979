/*
 * Holds the query keys for stickers and the edits made to cached packs ahead of the server's
 * answer. A pack may be cached in several places at once: the viewer's list, entries by id and by
 * name, and the pages of catalogue searches. The edits build new arrays and objects instead of
 * changing the cached ones, so an earlier value can be put back.
 */
import type { InfiniteData, QueryClient, QueryKey } from "@tanstack/react-query";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import type { StickerPage } from "./api";
import type { StickerPack, StickerPackRequest } from "./records";

const foldText = (text: string) => text.trim().toLowerCase();

const keys = {
  mine: ["sticker-packs-mine"],
  packs: ["sticker-pack"],
  // The kind is part of the key, so an id can't meet an equal name. Names are lower-cased, so
  // "Cats" and "cats" share an entry.
  pack: (request: StickerPackRequest) =>
    request.kind === "id"
      ? ["sticker-pack", "id", request.packId]
      : ["sticker-pack", "name", request.shortName.toLowerCase()],
  /** Without the date: the pack's stickers of whatever version. */
  stickers: (packId: string, updatedDate?: number | null) =>
    updatedDate === undefined
      ? ["sticker-pack-stickers", packId]
      : ["sticker-pack-stickers", packId, updatedDate],
  catalogs: ["sticker-catalog"],
  // " Cat " and "cat" give one key and so share their cached pages.
  catalog: (search: string) => ["sticker-catalog", foldText(search)],
  allSuggestions: ["sticker-suggestions"],
  suggestions: (emoji: string) => ["sticker-suggestions", emoji],
} satisfies Record<string, QueryKey | ((...args: never[]) => QueryKey)>;

type Catalog = InfiniteData<StickerPage<StickerPack>>;

export const stickerCache = {
  keys,

  readMine: (client: QueryClient) => readQueryData<StickerPack[]>(client, keys.mine),

  // Undefined changes nothing, as setQueryData ignores it; a list that was never loaded therefore
  // stays so.
  setMine(client: QueryClient, packs: StickerPack[] | undefined): void {
    client.setQueryData(keys.mine, packs);
  },

  // The short keys match by prefix, so this reaches the pack under its id and its name, and in the
  // catalogue pages of every cached search. The viewer's own list is left to addToMine and
  // removeFromMine.
  setPackInstalled(client: QueryClient, packId: string, isInstalled: boolean): void {
    const mark = (pack: StickerPack) => (pack.id === packId ? { ...pack, isInstalled } : pack);
    client.setQueriesData<StickerPack>({ queryKey: keys.packs }, (pack) => pack && mark(pack));
    client.setQueriesData<Catalog>(
      { queryKey: keys.catalogs },
      (catalog) =>
        catalog && {
          ...catalog,
          pages: catalog.pages.map((page) => ({ ...page, items: page.items.map(mark) })),
        },
    );
  },

  /** Behind the other installed packs. */
  addToMine(client: QueryClient, pack: StickerPack): void {
    client.setQueryData<StickerPack[]>(keys.mine, (mine) => {
      // A list that hasn't loaded isn't started here, or this one pack would pass for the whole
      // list.
      if (!mine) return mine;
      const others = mine.filter(({ id }) => id !== pack.id);
      // Installed packs come first, so the new one goes before the first that isn't. With A and B
      // installed and C not, adding D gives A, B, D, C. The pack was taken out beforehand, so it
      // can't appear twice.
      const place = others.findIndex(({ isInstalled }) => !isInstalled);
      return others.toSpliced(place < 0 ? others.length : place, 0, { ...pack, isInstalled: true });
    });
  },

  /** Whoever made a pack keeps it in sight. */
  removeFromMine(client: QueryClient, packId: string): void {
    client.setQueryData<StickerPack[]>(keys.mine, (mine) => {
      const removed = mine?.find(({ id }) => id === packId);
      if (!mine || !removed) return mine;
      const others = mine.filter((pack) => pack !== removed);
      // The author's pack moves to the end, among those not installed; anyone else's leaves the
      // list.
      return removed.isAuthor ? [...others, { ...removed, isInstalled: false }] : others;
    });
  },

  /** Packs that the new order doesn't name follow behind it. */
  orderMine(client: QueryClient, packIds: readonly string[]): void {
    // With a, b, c cached, the order c, a gives c, a, b. An id that isn't in the list is skipped.
    client.setQueryData<StickerPack[]>(
      keys.mine,
      (mine) =>
        mine && [
          ...packIds.flatMap((id) => mine.find((pack) => pack.id === id) ?? []),
          ...mine.filter(({ id }) => !packIds.includes(id)),
        ],
    );
  },
};
