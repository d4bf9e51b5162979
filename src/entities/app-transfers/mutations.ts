/*
 * Creates, accepts, declines and revokes transfer offers for the team that the mutation runs in,
 * and brings the query cache in line afterwards. Creating, declining and revoking answer with the
 * offer, which goes straight into the cache; accepting has the offer fetched again instead. Both
 * ways end with a refetch of the lists and the pending count.
 */
import { type Reactions, type TeamPlace, useTeamMutation } from "@/entities/teams/useTeamMutation";
import {
  acceptTransferOffer,
  createTransferOffer,
  declineTransferOffer,
  type NewTransferOffer,
  revokeTransferOffer,
} from "./api";
import { transferOffersCache } from "./cache";
import type { TransferKeep, TransferOffer } from "./records";

/**
 * Patching the cache isn't enough: a new offer stands in no page yet, and the pending count is a
 * bare number that the patch doesn't reach.
 */
function putOffer({ client }: TeamPlace, offer: TransferOffer): void {
  transferOffersCache.putOffer(client, offer);
  transferOffersCache.refetchListsSoon(client);
}

export const useCreateTransferOffer = (reactions: Reactions<NewTransferOffer, TransferOffer> = {}) =>
  useTeamMutation<NewTransferOffer, TransferOffer>({
    ...reactions,
    run: ({ teamId }, offer) => createTransferOffer(teamId, offer),
    apply: putOffer,
  });

interface Acceptance {
  offerId: string;
  droppedKeeps: readonly TransferKeep[];
}

/**
 * Needs only the offer's id and no answer, so it can serve after a failure as well as after
 * success.
 */
function refreshOffer({ client }: TeamPlace, { offerId }: Acceptance): void {
  void client.invalidateQueries({ queryKey: transferOffersCache.keys.offer(offerId) });
  transferOffersCache.refetchListsSoon(client);
}

export const useAcceptTransferOffer = (reactions: Reactions<Acceptance> = {}) =>
  useTeamMutation({
    ...reactions,
    run: ({ teamId }, { offerId, droppedKeeps }: Acceptance) =>
      acceptTransferOffer(teamId, offerId, droppedKeeps),
    // The answer is skipped on purpose of the signature: `refreshOffer` takes the place and what
    // was sent.
    apply: (place, _, acceptance) => refreshOffer(place, acceptance),
    // Only the answer may have been lost, or the offer has moved on.
    recover: refreshOffer,
  });

export const useDeclineTransferOffer = (reactions: Reactions<{ offerId: string; reason: string }> = {}) =>
  useTeamMutation<{ offerId: string; reason: string }, TransferOffer>({
    ...reactions,
    run: ({ teamId }, { offerId, reason }) => declineTransferOffer(teamId, offerId, reason),
    apply: putOffer,
  });

/** By the offer's id. */
export const useRevokeTransferOffer = (reactions: Reactions<string> = {}) =>
  useTeamMutation<string, TransferOffer>({
    ...reactions,
    run: ({ teamId }, offerId) => revokeTransferOffer(teamId, offerId),
    apply: putOffer,
  });
