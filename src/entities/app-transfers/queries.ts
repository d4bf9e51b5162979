/*
 * Reads transfer offers for the screens: a paged list per direction, a single offer, and the
 * number that wait for an answer. The queries stay off until there is an active team and apps are
 * offered, and they use the keys of transferOffersCache, so what a mutation writes there shows up
 * here.
 */
import { useInfiniteQuery, useQuery } from "@tanstack/react-query";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { activeTeam } from "@/entities/teams/useTeamMutation";
import { offers } from "@/shared/config/contours";
import { ApiError } from "@/shared/lib/http/ApiError";
import { fetchTransferOffer, listTransferOffers } from "./api";
import { type OfferDirection, transferOffersCache } from "./cache";

const PAGE_SIZE = 50;
/** More than anybody counts. */
const COUNT_LIMIT = 100;
const PROGRESS_MS = 5000;
const MAX_RETRIES = 2;
const { keys } = transferOffersCache;

/** Elsewhere nothing can be handed over. */
function useCanTransfer(): boolean {
  const hasTeam = Boolean(useActiveWorkspaceId());
  return hasTeam && offers("apps");
}

/** Newest first. */
export function useTransferOffers(direction: OfferDirection) {
  const list = useInfiniteQuery({
    queryKey: keys.list(direction),
    queryFn: ({ signal, pageParam }) =>
      listTransferOffers(activeTeam(), direction, { limit: PAGE_SIZE, before: pageParam, signal }),
    initialPageParam: null as number | null,
    // A page of 50 may have more behind it, so its last `createdAt` becomes the `before` of the
    // next request; a shorter page, say of 49, ends the list.
    getNextPageParam: (page) => (page.length >= PAGE_SIZE ? page.at(-1)?.createdAt : undefined),
    enabled: useCanTransfer(),
  });
  // An offer that was made meanwhile has moved the others on to the next page.
  const offers = new Map(list.data?.pages.flat().map((offer) => [offer.id, offer]));
  // A Map keeps the first place of a repeated id but its latest value, so such an offer shows
  // once, where it first stood.
  return { ...list, offers: [...offers.values()] };
}

export function useTransferOffer(offerId: string | null) {
  return useQuery({
    queryKey: keys.offer(offerId ?? ""),
    queryFn: ({ signal }) => fetchTransferOffer(activeTeam(), offerId ?? "", signal),
    enabled: useCanTransfer() && offerId !== null,
    // A 404 is final at once; other errors get two more tries.
    retry: (failures, error) =>
      failures < MAX_RETRIES && !(error instanceof ApiError && error.status === 404),
    // Polling ends by itself as soon as a fetch or a cache write brings another state.
    refetchInterval: ({ state }) => (state.data?.state === "IN_PROGRESS" ? PROGRESS_MS : false),
  });
}

/** Those that wait for the viewer's answer; 0 while that isn't known. */
export function useIncomingTransferOfferCount(): number {
  const { data } = useQuery({
    queryKey: keys.incomingPending,
    queryFn: async ({ signal }) => {
      const options = { state: "PENDING", limit: COUNT_LIMIT, signal } as const;
      // One request with a limit of 100 is counted, so the number isn't exact beyond that.
      return (await listTransferOffers(activeTeam(), "incoming", options)).length;
    },
    enabled: useCanTransfer(),
    retry: false,
  });
  return data ?? 0;
}
