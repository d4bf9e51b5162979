/*
 * Speaks to the sticker endpoints of a team and turns their answers into records. Every call goes
 * through request, which builds the query string; lists are then read by page and single packs
 * through readPack. Whole lists are gathered by following cursors, while the catalogue hands its
 * cursor to the caller. Two predicates sort the 404 answers, so that callers can tell a missing
 * pack from a service without stickers.
 */
import { parseStickerRecord, type StickerRecord } from "@/entities/messages/sticker";
import { ApiError } from "@/shared/lib/http/ApiError";
import { recordIn } from "@/shared/lib/http/answer";
import { readListPage } from "@/shared/lib/http/readListPage";
import { requestTeamPath } from "@/shared/lib/session/requestTeam";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import { parseStickerPack, type StickerPack } from "./records";

/**
 * A null cursor marks the last page.
 */
export interface StickerPage<Item> {
  items: Item[];
  nextCursor: string | null;
}

const SHORT_PAGE = 30;
const LONG_PAGE = 100;
/**
 * Bounds the reading of a whole list: 20 pages of 100 ask for at most 2000 items, and whatever
 * lies beyond is left out without an error.
 */
const MAX_PAGES = 20;

const isNotFound = (error: unknown): error is ApiError => error instanceof ApiError && error.status === 404;

/**
 * The status alone isn't enough, because a service that lacks the endpoint answers 404 as well;
 * the error code makes the difference.
 */
export const isStickerPackNotFound = (error: unknown): boolean =>
  isNotFound(error) && error.errorCode === "STICKER_PACK_NOT_FOUND";

/** An older service, which knows no stickers at all. */
export const isStickerApiUnavailable = (error: unknown): boolean =>
  isNotFound(error) && !isStickerPackNotFound(error) && error.errorCode !== "STICKER_NOT_FOUND";

interface StickerCall {
  method?: "GET" | "PUT" | "DELETE";
  query?: Record<string, string | number | null>;
  body?: object;
  signal?: AbortSignal;
}

function request(
  teamId: string,
  path: string,
  { method = "GET", query = {}, body, signal }: StickerCall = {},
) {
  // Null and empty values are left out, but a zero would be sent. A first catalogue page without a
  // search, { query: "", limit: 30, cursor: null }, becomes "?limit=30".
  const given = Object.entries(query).flatMap(([name, value]) =>
    value === null || value === "" ? [] : [[name, String(value)]],
  );
  const search = given.length > 0 ? `?${new URLSearchParams(given)}` : "";
  return requestTeamPath(teamId, path + search, { method, body, signal });
}

function readPage<Item>(answer: unknown, parse: (item: unknown) => Item | null): StickerPage<Item> {
  const { items, nextCursor } = readListPage(answer);
  return { items: parseList(items, parse), nextCursor };
}

/**
 * Reads the pages one after another, since each request needs the cursor from the answer before.
 * An error on any page rejects the whole call, so a partly read list isn't returned as the result
 * of a failure.
 */
async function fetchAll<Item>(
  teamId: string,
  path: string,
  parse: (item: unknown) => Item | null,
  signal?: AbortSignal,
): Promise<Item[]> {
  const items: Item[] = [];
  let cursor: string | null = null;
  for (let page = 0; page < MAX_PAGES; page++) {
    const answer = await request(teamId, path, { query: { limit: LONG_PAGE, cursor }, signal });
    const read = readPage(answer, parse);
    items.push(...read.items);
    // A cursor that comes back unchanged would fetch the same page again and repeat its items
    // until the page limit, so it ends the reading too.
    if (!read.nextCursor || read.nextCursor === cursor) break;
    cursor = read.nextCursor;
  }
  return items;
}

/**
 * Accepts the pack bare, under "pack", under "data", or as { data: { pack } }. The outer wrapper
 * is taken off first, then the inner one if it is there.
 */
function readPack(answer: unknown): StickerPack {
  const envelope = asRecord(answer);
  const data = envelope && "data" in envelope ? envelope.data : answer;
  return recordIn(asRecord(asRecord(data)?.pack) ?? data, parseStickerPack, "/sticker-packs");
}

const packPath = (packId: string) => `/sticker-packs/${encodeURIComponent(packId)}`;

export async function fetchStickerCatalogPage(
  teamId: string,
  { query, cursor }: { query: string; cursor: string | null },
  signal?: AbortSignal,
): Promise<StickerPage<StickerPack>> {
  // Trimmed here, so a search of nothing but spaces turns empty and request leaves it out.
  const page = { query: query.trim(), limit: SHORT_PAGE, cursor };
  return readPage(await request(teamId, "/sticker-packs/catalog", { query: page, signal }), parseStickerPack);
}

export const fetchMyStickerPacks = (teamId: string, signal?: AbortSignal): Promise<StickerPack[]> =>
  fetchAll(teamId, "/sticker-packs/mine", parseStickerPack, signal);

export const fetchPackStickers = (
  teamId: string,
  packId: string,
  signal?: AbortSignal,
): Promise<StickerRecord[]> => fetchAll(teamId, `${packPath(packId)}/stickers`, parseStickerRecord, signal);

export const fetchStickerPack = async (teamId: string, packId: string, signal?: AbortSignal) =>
  readPack(await request(teamId, packPath(packId), { signal }));

export const fetchStickerPackByName = async (teamId: string, shortName: string, signal?: AbortSignal) =>
  readPack(await request(teamId, `/sticker-packs/by-name/${encodeURIComponent(shortName)}`, { signal }));

/**
 * Reads a single page: up to 30 suggestions are asked for and the cursor is dropped.
 */
export async function fetchStickerSuggestions(
  teamId: string,
  emoji: string,
  signal?: AbortSignal,
): Promise<StickerRecord[]> {
  const query = { emoji, limit: SHORT_PAGE };
  return readPage(await request(teamId, "/stickers/suggestions", { query, signal }), parseStickerRecord)
    .items;
}

/**
 * Installing and removing are PUT and DELETE on the same path, and the answer's body is ignored.
 */
export async function installStickerPack(teamId: string, packId: string): Promise<void> {
  await request(teamId, `${packPath(packId)}/installation`, { method: "PUT" });
}

export async function uninstallStickerPack(teamId: string, packId: string): Promise<void> {
  await request(teamId, `${packPath(packId)}/installation`, { method: "DELETE" });
}

/**
 * The ids go in the order wanted, and the service's field name is in snake case.
 */
export async function reorderStickerPacks(teamId: string, packIds: string[]): Promise<void> {
  await request(teamId, "/sticker-packs/mine/order", { method: "PUT", body: { pack_ids: packIds } });
}
