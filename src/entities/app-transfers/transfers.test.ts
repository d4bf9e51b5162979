/*
 * Checks how an offer is read from the wire, and that an offer written to the cache replaces its
 * copy in a loaded list. Both tests start from the same half-broken wire record.
 */
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { fuzzRecord } from "@/shared/lib/wire/fuzzRecord";
import { transferOffersCache } from "./cache";
import { parseTransferOffer } from "./records";

const wire = {
  id: "o",
  kind: "CARDS",
  giver_user_id: "G",
  receiver_user_id: "r",
  giver: { name: " " },
  price: -3,
  keeps: ["DOMAINS", 1, "DOMAINS", "?"],
  state: "LOST",
  created_at: 1,
  cards: [{ app_global_id: "a", name: { ru: "Меню" } }, {}],
  untransferable_domains: [{ domain: "a.example" }],
};

test("an offer is read as far as it is understood", () => {
  expect(parseTransferOffer(wire)).toMatchObject({
    giver: { id: "g", name: null },
    receiver: { id: "r" },
    price: 0,
    keeps: ["DOMAINS"],
    state: "UNKNOWN",
    cards: [{ appGlobalId: "a", name: "Меню" }],
    lostDomains: [{ domain: "a.example", reason: "" }],
  });
  // The id is required of both sides, so without the receiver's the whole offer is refused instead
  // of falling back.
  expect(parseTransferOffer({ ...wire, receiver_user_id: null })).toBeNull();
  fuzzRecord(wire, parseTransferOffer);
});

test("an answered offer shows its new state in the lists too", () => {
  const client = new QueryClient();
  const { keys, findOffer, putOffer } = transferOffersCache;
  const offer = parseTransferOffer(wire);
  if (!offer) throw new Error("no offer");
  // The offer stands on the second page, so a patch that stopped at the first would be noticed.
  client.setQueryData(keys.list("outgoing"), { pages: [[], [offer]], pageParams: [null, 1] });
  expect(findOffer(client, "o")).toBe(offer);
  putOffer(client, { ...offer, state: "DECLINED" });
  expect(client.getQueryData(keys.list("outgoing"))).toMatchObject({ pages: [[], [{ state: "DECLINED" }]] });
  // Patching mustn't create a list that was never loaded.
  expect(client.getQueryData(keys.list("incoming"))).toBeUndefined();
});
