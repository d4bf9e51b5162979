import { requestTeamData, requestTeamRecord } from "@/shared/lib/session/requestTeam";
import { asRecord, listIn } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { OfferDirection } from "./cache";
import { parseTransferOffer, type TransferKeep, type TransferOffer } from "./records";

export interface NewTransferOffer {
  receiverId: string;
  kind: TransferOffer["kind"];
  /** Of installations, or of apps in the catalog. */
  itemIds: readonly string[];
  /** In tokens. */
  price: number;
  keeps: readonly TransferKeep[];
}

const OFFERS = "/transfer-offers";
const offerPath = (offerId: string, path = "") => `${OFFERS}/${encodeURIComponent(offerId)}${path}`;

export function createTransferOffer(
  teamId: string,
  { receiverId, kind, itemIds, price, keeps }: NewTransferOffer,
): Promise<TransferOffer> {
  const items = { [kind === "CARDS" ? "app_global_ids" : "installation_ids"]: [...new Set(itemIds)] };
  const body = { receiver_user_id: receiverId, kind, ...items, price, keeps };
  return requestTeamRecord(teamId, OFFERS, parseTransferOffer, { method: "POST", body });
}

interface ListOptions {
  state?: "PENDING";
  limit: number;
  /** Only those that were made earlier. */
  before?: number | null;
  signal?: AbortSignal;
}

export function listTransferOffers(
  teamId: string,
  direction: OfferDirection,
  { state, limit, before = null, signal }: ListOptions,
): Promise<TransferOffer[]> {
  const query = new URLSearchParams({ direction, ...(state && { state }), limit: String(limit) });
  if (before !== null) query.set("before", String(before));
  const parse = listIn("transfer_offers", parseTransferOffer);
  return requestTeamRecord(teamId, `${OFFERS}?${query}`, parse, { signal });
}

export const fetchTransferOffer = (teamId: string, offerId: string, signal?: AbortSignal) =>
  requestTeamRecord(teamId, offerPath(offerId), parseTransferOffer, { signal });

/** Asked again, it gives the transfer that is under way. */
export async function acceptTransferOffer(
  teamId: string,
  offerId: string,
  droppedKeeps: readonly TransferKeep[],
): Promise<{ transferId: string | null; wasAccepted: boolean }> {
  const body = droppedKeeps.length > 0 ? { dropped_keeps: droppedKeeps } : {};
  const data = asRecord(
    await requestTeamData(teamId, offerPath(offerId, "/accept"), { method: "POST", body }),
  );
  return { transferId: normalizeWireId(data?.transfer_id), wasAccepted: data?.already_applied === true };
}

export const declineTransferOffer = (teamId: string, offerId: string, reason: string) =>
  requestTeamRecord(teamId, offerPath(offerId, "/decline"), parseTransferOffer, {
    method: "POST",
    body: { reason: reason.trim() || null },
  });

export const revokeTransferOffer = (teamId: string, offerId: string) =>
  requestTeamRecord(teamId, offerPath(offerId, "/revoke"), parseTransferOffer, { method: "POST" });
