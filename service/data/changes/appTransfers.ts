import { Refusal } from "../../server/route.ts";
import { isRebuilding, type Keep, type TransferOffer } from "../apps.ts";
import { newId } from "../ids.ts";
import type { Json } from "../records.ts";
import { TOKEN } from "../wallet.ts";
import type { World } from "../world.ts";
import { notifyOfApps, tellApp, tellAppChanged } from "./appEvents.ts";
import { mostRunning, requireRoom, setAppState, startApp } from "./apps.ts";
import { bookEntry } from "./wallet.ts";

const TRANSFER_MS = 5000;
const OPEN_MS = 7 * 86_400_000;

export interface NewOffer {
  kind: TransferOffer["kind"];
  receiverId: string;
  itemIds: string[];
  price: number;
  keeps: Keep[];
}

function tellOffer({ publisher }: World, offer: TransferOffer, event: string, payload: Json = {}): void {
  for (const id of [offer.giverId, offer.receiverId]) {
    publisher.tell(id, "apps:user", event, { offer_id: offer.id, ...payload });
  }
}

/** What the offer is about, which has to be the giver's own. */
function itemOf({ apps }: World, kind: TransferOffer["kind"], giverId: string, id: string) {
  if (kind === "CARDS") {
    const card = apps.catalog.get(id);
    if (!card) throw new Refusal(404, "CARD_NOT_FOUND");
    if (card.authorId !== giverId) throw new Refusal(403, "NOT_CARD_AUTHOR");
    return { id, name: card.name.ru };
  }
  const installation = apps.installations.get(id);
  if (!installation) throw new Refusal(404, "INSTALLATION_NOT_FOUND");
  if (installation.ownerId !== giverId) throw new Refusal(400, "NOT_INSTALLATION_OWNER");
  if (isRebuilding(installation)) throw new Refusal(409, "IMAGE_REBUILD_IN_PROGRESS");
  return { id, name: installation.name };
}

export function offerTransfer(world: World, giverId: string, input: NewOffer): TransferOffer {
  const { itemIds, keeps, kind, price, receiverId } = input;
  const { apps, clock, people } = world;
  if (receiverId === giverId) throw new Refusal(400, "TRANSFER_TO_SELF");
  if (!people.has(receiverId)) throw new Refusal(404, "RECEIVER_NOT_FOUND");
  if (itemIds.length === 0) throw new Refusal(400, "NOTHING_TO_TRANSFER");
  const items = itemIds.map((id) => itemOf(world, kind, giverId, id));
  for (const other of apps.offers.values()) {
    if (other.state !== "PENDING" && other.state !== "IN_PROGRESS") continue;
    const taken = other.items.filter(({ id }) => itemIds.includes(id)).map(({ id }) => id);
    if (taken.length === 0) continue;
    const named = kind === "CARDS" ? { app_global_ids: taken } : { installation_ids: taken };
    throw new Refusal(409, "TRANSFER_OFFER_EXISTS", { data: { offer_id: other.id, ...named } });
  }
  const now = clock.now();
  const offer: TransferOffer = {
    id: newId(),
    kind,
    giverId,
    receiverId,
    price,
    items,
    keeps,
    state: "PENDING",
    declineReason: null,
    failureCode: null,
    transferId: null,
    createdAt: now,
    expiresAt: now + OPEN_MS,
  };
  apps.offers.set(offer.id, offer);
  watchExpiry(world, offer);
  tellOffer(world, offer, "app_transfer_offer_received");
  const names = items.map(({ name }) => `«${name}»`).join(", ");
  const text = `${people.get(giverId)?.name} предлагает передать вам: ${names}.`;
  const data = { offer_id: offer.id, event: "RECEIVED" };
  notifyOfApps(world, receiverId, "INFO", "Предложение передачи", text, data);
  return offer;
}

export const watchExpiry = (world: World, offer: TransferOffer) =>
  world.later(offer.expiresAt - world.clock.now(), () => {
    if (offer.state === "PENDING") closeOffer(world, offer, "EXPIRED");
  });

export function requirePending(offer: TransferOffer): void {
  if (offer.state !== "PENDING") throw new Refusal(409, "TRANSFER_OFFER_CLOSED");
}

export function closeOffer(
  world: World,
  offer: TransferOffer,
  state: "DECLINED" | "REVOKED" | "EXPIRED",
  reason: string | null = null,
): void {
  requirePending(offer);
  Object.assign(offer, { state, declineReason: reason });
  tellOffer(world, offer, "app_transfer_offer_closed");
}

/** Moves the price of the offer, if it has one. */
function pay(world: World, offer: TransferOffer, userId: string, credit_kind: string): void {
  if (offer.price === 0) return;
  const direction = credit_kind === "APP_TRANSFER_HOLD" ? "DEBIT" : "CREDIT";
  const about = { credit_kind, app_transfer: { items: offer.items.map(({ name }) => ({ name })) } };
  bookEntry(world, userId, { direction, amount: offer.price * TOKEN, about });
}

const installationsIn = ({ apps }: World, { items, kind }: TransferOffer) =>
  kind === "CARDS" ? [] : items.flatMap(({ id }) => apps.installations.get(id) ?? []);

/** The apps stand still until they are with their new owner. */
export function startTransfer(world: World, offer: TransferOffer, dropped: readonly string[] = []): void {
  requirePending(offer);
  if (dropped.some((keep) => !offer.keeps.some((offered) => offered === keep))) {
    throw new Refusal(400, "KEEP_NOT_OFFERED");
  }
  const moving = installationsIn(world, offer);
  const running = moving.filter(({ state }) => state.is !== "stopped");
  const hasPlan = mostRunning(world, offer.receiverId) !== null;
  if (hasPlan && running.length > 0) requireRoom(world, offer.receiverId, running.length);
  pay(world, offer, offer.receiverId, "APP_TRANSFER_HOLD");
  offer.keeps = offer.keeps.filter((keep) => !dropped.includes(keep));
  Object.assign(offer, { state: "IN_PROGRESS", transferId: newId(), failureCode: null });
  for (const installation of running) {
    setAppState(world, installation, { is: "stopped", by: "SYSTEM", reason: "TRANSFER" });
  }
  tellOffer(world, offer, "app_transfer_started");
  const { transferId } = offer;
  world.later(TRANSFER_MS, () => {
    if (offer.transferId === transferId) finishTransfer(world, offer, null);
  });
}

/** With a failure everything is as before, and the offer can be accepted again. */
export function finishTransfer(world: World, offer: TransferOffer, failureCode: string | null): void {
  if (offer.state !== "IN_PROGRESS") return;
  const { giverId, keeps, receiverId } = offer;
  const moving = installationsIn(world, offer);
  if (failureCode) pay(world, offer, receiverId, "APP_TRANSFER_HOLD_RETURN");
  else {
    pay(world, offer, giverId, "APP_TRANSFER_PROCEEDS");
    for (const { id } of offer.items) {
      const card = offer.kind === "CARDS" && world.apps.catalog.get(id);
      if (card) card.authorId = receiverId;
    }
    for (const installation of moving) {
      installation.ownerId = receiverId;
      installation.links = [];
      if (keeps.includes("ACCESS_GRANTS")) installation.grants.delete(receiverId);
      else installation.grants.clear();
      if (!keeps.includes("DOMAINS")) installation.domains = [];
      tellApp(world, installation, "app_removed", {}, [giverId]);
      tellApp(world, installation, "app_installed");
    }
  }
  Object.assign(offer, { state: failureCode ? "PENDING" : "TRANSFERRED", failureCode });
  for (const installation of moving) {
    if (installation.state.is !== "stopped" || installation.state.reason !== "TRANSFER") continue;
    const stays = mostRunning(world, installation.ownerId) === null;
    installation.state = stays
      ? { is: "stopped", by: "SYSTEM", reason: "SUBSCRIPTION_LIMIT" }
      : { is: "asleep" };
    if (stays) tellAppChanged(world, installation);
    else startApp(world, installation);
  }
  tellOffer(world, offer, "app_transfer_finished", { result: failureCode ? "FAILED" : "SUCCEEDED" });
}
