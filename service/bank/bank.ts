import type { IncomingMessage, ServerResponse } from "node:http";
import { expirePayment, takeMoney } from "../data/changes/payments.ts";
import type { Payment } from "../data/wallet.ts";
import type { World } from "../data/world.ts";
import { readBody } from "../server/body.ts";
import { isFromForeignPage } from "../server/foreignPage.ts";
import { type Reply, replyToError, send } from "../server/reply.ts";
import { Refusal } from "../server/route.ts";
import type { Service } from "../server/service.ts";
import { splitUrl } from "../server/url.ts";
import { payPage, receiptPage, settledPage, UNKNOWN_PAGE } from "./pages.ts";

const SLOW_MS = 10_000;

const showPage = (html: string, status = 200): Reply => ({
  status,
  headers: { "content-type": "text/html; charset=utf-8" },
  bytes: Buffer.from(html),
});

/** The pages of the bank at which people pay. */
export function bankHandler(service: Service) {
  return async (request: IncomingMessage, response: ServerResponse) => {
    // The bank is another company's: when the service is down, one can still pay.
    service.entrance.spare(request.socket);
    try {
      send(request, response, await answer(service.world, request));
    } catch (error) {
      if (!request.destroyed || request.complete) send(request, response, replyToError(error));
    }
  };
}

async function answer(world: World, request: IncomingMessage): Promise<Reply> {
  const [, place, id] = splitUrl(request.url).path.split("/");
  for (const [userId, { payments }] of world.wallets) {
    for (const payment of payments) {
      if (place === "documents" && payment.id === id) return showPage(receiptPage(payment));
      const link = place === "pay" && payment.links.find((link) => link.id === id);
      if (!link) continue;
      if (request.method !== "POST") return showForm(world, payment, link);
      if (isFromForeignPage(request)) throw new Refusal(403, "FOREIGN_PAGE");
      const { bytes } = await readBody(request);
      return act(world, { userId, payment, link, wish: new URLSearchParams(bytes.toString()).get("do") });
    }
  }
  return showPage(UNKNOWN_PAGE, 404);
}

type Link = Payment["links"][number];

/** Which payment it was is left to the page. Null: the one who asked for the address was no page. */
const wayBack = ({ origin }: Link, result: "success" | "fail") =>
  /^https?:/.test(origin) ? `${origin}/billing/${result}` : null;

function showForm({ clock }: World, payment: Payment, link: Link): Reply {
  const { isTaken, status } = payment;
  const settled = (title: string, result: "success" | "fail") =>
    showPage(settledPage(payment, title, wayBack(link, result)));
  if (status === "REFUNDED") return settled("Деньги возвращены", "success");
  if (isTaken) return settled("Платёж оплачен", "success");
  if (status === "EXPIRED") return settled("Срок оплаты истёк", "fail");
  if (link.expiresAt <= clock.now()) return settled("Срок ссылки истёк", "fail");
  return showPage(payPage(payment));
}

interface Wish {
  userId: string;
  payment: Payment;
  link: Link;
  wish: string | null;
}

function act(world: World, { link, payment, userId, wish }: Wish): Reply {
  const isOpen = payment.status === "CREATED" && !payment.isTaken && link.expiresAt > world.clock.now();
  let back: string | null = null;
  if (isOpen && (wish === "pay" || wish === "pay_slowly")) {
    takeMoney(world, userId, payment, wish === "pay" ? 0 : SLOW_MS);
    back = wayBack(link, "success");
  }
  if (isOpen && wish === "refuse") back = wayBack(link, "fail");
  if (isOpen && wish === "expire") expirePayment(payment);
  // Whoever comes too late, or from nowhere, sees what has become of the payment.
  return { status: 303, headers: { location: back ?? `/pay/${link.id}` } };
}
