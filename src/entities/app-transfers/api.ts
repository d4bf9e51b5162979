import { requestTeamPath, type TeamCall } from "@/shared/lib/session/requestTeam";
import { asRecord, parseList, type WireRecord } from "@/shared/lib/wire/fields";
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

async function send(teamId: string, path: string, call?: TeamCall): Promise<WireRecord> {
  return asRecord(asRecord(await requestTeamPath(teamId, `/transfer-offers${path}`, call))?.data) ?? {};
}

async function sendForOffer(teamId: string, path: string, call?: TeamCall): Promise<TransferOffer> {
  const offer = parseTransferOffer(await send(teamId, path, call));
  if (!offer) throw new Error("transfer offer: malformed response");
  return offer;
}

const below = (offerId: string, path = "") => `/${encodeURIComponent(offerId)}${path}`;

export function createTransferOffer(
  teamId: string,
  { receiverId, kind, itemIds, price, keeps }: NewTransferOffer,
): Promise<TransferOffer> {
  const items = { [kind === "CARDS" ? "app_global_ids" : "installation_ids"]: [...new Set(itemIds)] };
  const body = { receiver_user_id: receiverId, kind, ...items, price, keeps };
  return sendForOffer(teamId, "", { method: "POST", body });
}

interface ListOptions {
  state?: "PENDING";
  limit: number;
  /** Only those that were made earlier. */
  before?: number | null;
  signal?: AbortSignal;
}

export async function listTransferOffers(
  teamId: string,
  direction: OfferDirection,
  { state, limit, before = null, signal }: ListOptions,
): Promise<TransferOffer[]> {
  const query = new URLSearchParams({ direction, ...(state && { state }), limit: String(limit) });
  if (before !== null) query.set("before", String(before));
  return parseList((await send(teamId, `?${query}`, { signal })).transfer_offers, parseTransferOffer);
}

export const fetchTransferOffer = (teamId: string, offerId: string, signal?: AbortSignal) =>
  sendForOffer(teamId, below(offerId), { signal });

/** Asked again, it gives the transfer that is under way. */
export async function acceptTransferOffer(
  teamId: string,
  offerId: string,
  droppedKeeps: readonly TransferKeep[],
): Promise<{ transferId: string | null; wasAccepted: boolean }> {
  const body = droppedKeeps.length > 0 ? { dropped_keeps: droppedKeeps } : {};
  const data = await send(teamId, below(offerId, "/accept"), { method: "POST", body });
  return { transferId: normalizeWireId(data.transfer_id), wasAccepted: data.already_applied === true };
}

export const declineTransferOffer = (teamId: string, offerId: string, reason: string) =>
  sendForOffer(teamId, below(offerId, "/decline"), {
    method: "POST",
    body: { reason: reason.trim() || null },
  });

export const revokeTransferOffer = (teamId: string, offerId: string) =>
  sendForOffer(teamId, below(offerId, "/revoke"), { method: "POST" });
