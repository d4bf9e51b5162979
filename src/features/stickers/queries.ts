/*
 * Hooks that read sticker data through the query cache, pairing the keys with the fetch functions.
 * All of them take the workspace, the retry rule and the condition for asking from useStickerTeam,
 * and add a condition of their own where they need one. The query's signal is passed on, so a
 * cancelled query also stops its request.
 */
import { useInfiniteQuery, useQuery } from "@tanstack/react-query";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { offers } from "@/shared/config/contours";
import { freshFor } from "@/shared/lib/query/queryKinds";
import {
  fetchMyStickerPacks,
  fetchPackStickers,
  fetchStickerCatalogPage,
  fetchStickerPack,
  fetchStickerPackByName,
  fetchStickerSuggestions,
  isStickerApiUnavailable,
  isStickerPackNotFound,
} from "./api";
import { stickerCache } from "./cache";
import type { StickerPack, StickerPackRequest } from "./records";

const MAX_FAILURES = 2;
const { keys } = stickerCache;

/**
 * Missing packs and services without stickers won't change on a second try, so they fail at once.
 * The count starts at 0, so other errors are retried at 0 and 1 and given up at 2, after three
 * attempts.
 */
function retry(failureCount: number, error: unknown): boolean {
  return !isStickerApiUnavailable(error) && !isStickerPackNotFound(error) && failureCount < MAX_FAILURES;
}

/** The workspace is asked only where there are stickers. */
function useStickerTeam(isWanted = true) {
  const teamId = useActiveWorkspaceId() ?? "";
  // While no workspace is active the id is empty, and the query stays idle instead of asking for a
  // path without a team.
  return { teamId, common: { retry, enabled: isWanted && teamId !== "" && offers("stickers") } };
}

/** The installed packs in the viewer's order, then his own that he hasn't installed. */
export function useMyStickerPacks({ enabled = true } = {}) {
  const { teamId, common } = useStickerTeam(enabled);
  return useQuery({
    ...common,
    queryKey: keys.mine,
    queryFn: ({ signal }) => fetchMyStickerPacks(teamId, signal),
  });
}

export function usePackStickers(pack: Pick<StickerPack, "id" | "updatedDate"> | null) {
  const { teamId, common } = useStickerTeam(pack !== null);
  // A missing date becomes null and not undefined, because undefined would give the short key that
  // stands for every version. The empty id of a null pack is never requested, as the query is then
  // disabled.
  const { id = "", updatedDate = null } = pack ?? {};
  return useQuery({
    ...common,
    queryKey: keys.stickers(id, updatedDate),
    queryFn: ({ signal }) => fetchPackStickers(teamId, id, signal),
    // A pack that changes gets another date, and with it another key.
    staleTime: updatedDate === null ? freshFor : Number.POSITIVE_INFINITY,
  });
}

export function useStickerCatalog(search: string) {
  const { teamId, common } = useStickerTeam();
  return useInfiniteQuery({
    ...common,
    queryKey: keys.catalog(search),
    // The key folds case but the search is sent as typed, so "Cat" and "cat" share the answer of
    // whichever was asked first.
    queryFn: ({ pageParam, signal }) =>
      fetchStickerCatalogPage(teamId, { query: search, cursor: pageParam }, signal),
    initialPageParam: null as string | null,
    // A null cursor tells the query that there is no further page.
    getNextPageParam: ({ nextCursor }) => nextCursor,
  });
}

/**
 * A pack opened by id and by name is cached twice, so an edit has to reach both entries, as
 * setPackInstalled does.
 */
export function useStickerPack(request: StickerPackRequest) {
  const { teamId, common } = useStickerTeam();
  return useQuery({
    ...common,
    queryKey: keys.pack(request),
    queryFn: ({ signal }) =>
      request.kind === "id"
        ? fetchStickerPack(teamId, request.packId, signal)
        : fetchStickerPackByName(teamId, request.shortName, signal),
  });
}

export function useStickerSuggestions(emoji: string) {
  // An empty emoji keeps the query idle, so the caller can pass one when there is nothing to
  // suggest for.
  const { teamId, common } = useStickerTeam(emoji !== "");
  return useQuery({
    ...common,
    queryKey: keys.suggestions(emoji),
    queryFn: ({ signal }) => fetchStickerSuggestions(teamId, emoji, signal),
  });
}
