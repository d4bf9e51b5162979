/*
 * Keeps transfer offers in the query cache under one common key prefix. An offer may sit there on
 * its own and within the pages of either direction's list; writing one updates both places, and
 * looking one up tries its own entry before the lists. The refetch helpers then bring in what such
 * a write can't supply, such as an offer that is new to a list.
 */
import type { InfiniteData, QueryClient } from "@tanstack/react-query";
import { installedAppsCache } from "@/entities/apps/cache";
import { patchQueryData, readQueryData } from "@/shared/lib/query/cacheAccess";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import type { TransferOffer } from "./records";

export type OfferDirection = "incoming" | "outgoing";
type OfferPages = InfiniteData<TransferOffer[]>;

const DIRECTIONS = ["incoming", "outgoing"] as const;

const keys = {
  all: ["app-transfer-offers"],
  lists: ["app-transfer-offers", "list"],
  list: (direction: OfferDirection) => ["app-transfer-offers", "list", direction],
  offer: (offerId: string) => ["app-transfer-offers", "offer", offerId],
  incomingPending: ["app-transfer-offers", "incoming-pending"],
};

/** The offers of the viewer, those made to him and his own. */
export const transferOffersCache = {
  keys,

  putOffer(client: QueryClient, offer: TransferOffer): void {
    client.setQueryData(keys.offer(offer.id), offer);
    // An offer is replaced where it already stands and isn't added anywhere. A list that hasn't
    // been loaded stays undefined, so it doesn't pass for a loaded one.
    for (const direction of DIRECTIONS) {
      patchQueryData<OfferPages>(
        client,
        keys.list(direction),
        (list) =>
          list && {
            ...list,
            pages: list.pages.map((page) => page.map((known) => (known.id === offer.id ? offer : known))),
          },
      );
    }
  },

  findOffer(client: QueryClient, offerId: string): TransferOffer | undefined {
    // Undefined means only that the cache doesn't hold the offer, as lists that aren't loaded
    // count as empty.
    const listed = DIRECTIONS.flatMap(
      (direction) => readQueryData<OfferPages>(client, keys.list(direction))?.pages.flat() ?? [],
    );
    return (
      readQueryData<TransferOffer>(client, keys.offer(offerId)) ?? listed.find(({ id }) => id === offerId)
    );
  },

  /** Apps have changed hands. */
  refreshAfterTransfer(client: QueryClient, teamId: string | null): void {
    installedAppsCache.refetchInstalledSoon(client);
    installedAppsCache.refetchCatalogSoon(client);
    installedAppsCache.refetchOverviewSoon(client, teamId);
  },

  refetchListsSoon(client: QueryClient): void {
    refetchSoon(client, keys.lists);
    // The pending count has its key outside `lists`, so it has to be named separately.
    refetchSoon(client, keys.incomingPending);
  },
  refetchOfferSoon: (client: QueryClient, offerId: string) => refetchSoon(client, keys.offer(offerId)),
  refetchAllSoon: (client: QueryClient) => refetchSoon(client, keys.all),
};
