// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  createTransferOffer,
  declineTransferOffer,
  fetchTransferOffer,
  listTransferOffers,
  revokeTransferOffer,
} from "@/entities/app-transfers/api";
import { serveTests } from "@/shared/lib/testService";
import { existingTransferOfferId } from "./texts";

const { place, signIn } = serveTests({ apps: true });

test("what is on offer already leads there, and can be offered anew once that is taken back", async () => {
  await signIn();
  const offer = () =>
    createTransferOffer("team", {
      kind: "CARDS",
      itemIds: [place("app-flour").id, place("app-flour").id],
      receiverId: place("kira").id,
      price: 0,
      keeps: [],
    });
  const id = existingTransferOfferId(await offer().catch((error) => error));
  expect(id).toBe(place("offer-outgoing-pending").id);
  await revokeTransferOffer("team", id ?? "");
  const { id: newId, cards } = await offer();
  expect(cards).toMatchObject([{ name: "Счётчик муки" }]);
  const [newest] = await listTransferOffers("team", "outgoing", { state: "PENDING", limit: 1 });
  expect(newest?.id).toBe(newId);

  await signIn("kira");
  await declineTransferOffer("team", newId, "  ");
  expect(await fetchTransferOffer("team", newId)).toMatchObject({ state: "DECLINED", declineReason: null });
});
