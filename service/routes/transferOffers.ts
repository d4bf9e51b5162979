import { KEEPS, type TransferOffer } from "../data/apps.ts";
import { closeOffer, offerTransfer, requirePending, startTransfer } from "../data/changes/appTransfers.ts";
import { accessDenied } from "../data/rights.ts";
import { offerView } from "../data/views/apps.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import { idOf, idsOf, numberIn, textOf } from "./input.ts";

const show = ({ world }: Call, offer: TransferOffer) => offerView(world, offer);

function offerOf({ world, params, userId }: Call): TransferOffer {
  const offer = world.apps.offers.get(idOf(params.offer) ?? "");
  if (!offer || (offer.giverId !== userId && offer.receiverId !== userId)) {
    throw new Refusal(404, "TRANSFER_OFFER_NOT_FOUND");
  }
  return offer;
}

function ownOffer(call: Call, side: "giverId" | "receiverId"): TransferOffer {
  const offer = offerOf(call);
  if (offer[side] !== call.userId) throw accessDenied();
  return offer;
}

function list(call: Call): unknown {
  const { world, userId, query } = call;
  const side = query.get("direction") === "outgoing" ? "giverId" : "receiverId";
  const state = query.get("state");
  const before = Number(query.get("before") ?? Number.POSITIVE_INFINITY);
  const found = [...world.apps.offers.values()]
    .filter(
      (offer) => offer[side] === userId && (!state || offer.state === state) && offer.createdAt < before,
    )
    .sort((a, b) => b.createdAt - a.createdAt);
  return {
    transfer_offers: found.slice(0, numberIn(query, "limit", 50, 100)).map((offer) => show(call, offer)),
  };
}

function create(call: Call): unknown {
  const { body, userId, world } = call;
  const { kind, keeps, price = 0 } = body;
  if (kind !== "CARDS" && kind !== "INSTALLATIONS") throw new Refusal(400, "INVALID_KIND");
  if (typeof price !== "number" || !Number.isInteger(price) || price < 0)
    throw new Refusal(400, "INVALID_PRICE");
  const offer = offerTransfer(world, userId, {
    kind,
    price,
    receiverId: idOf(body.receiver_user_id) ?? "",
    itemIds: idsOf(kind === "CARDS" ? body.app_global_ids : body.installation_ids) ?? [],
    keeps: KEEPS.filter((keep) => Array.isArray(keeps) && keeps.includes(keep)),
  });
  return show(call, offer);
}

/** Asked again while the transfer runs or after it, the answer is the first one. */
function accept(call: Call): unknown {
  const offer = ownOffer(call, "receiverId");
  const isKnown = offer.state === "IN_PROGRESS" || offer.state === "TRANSFERRED";
  if (!isKnown) {
    requirePending(offer);
    const { dropped_keeps: dropped } = call.body;
    startTransfer(call.world, offer, Array.isArray(dropped) ? dropped.map(String) : []);
  }
  return { transfer_id: offer.transferId, already_applied: isKnown };
}

export const transferOfferRoutes: Route[] = [
  route("GET", "/transfer-offers", list),
  route("POST", "/transfer-offers", create),
  route("GET", "/transfer-offers/:offer", (call) => show(call, offerOf(call))),
  route("POST", "/transfer-offers/:offer/accept", accept),
  route("POST", "/transfer-offers/:offer/decline", (call) => {
    const offer = ownOffer(call, "receiverId");
    closeOffer(call.world, offer, "DECLINED", textOf(call.body.reason));
    return show(call, offer);
  }),
  route("POST", "/transfer-offers/:offer/revoke", (call) => {
    const offer = ownOffer(call, "giverId");
    closeOffer(call.world, offer, "REVOKED");
    return show(call, offer);
  }),
];
