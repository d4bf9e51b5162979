/*
 * Carries out changes to payments, balances and subscriptions that a request body describes, and
 * lists the world's pushes. Balances aren't written here directly: the wanted figure is compared
 * with the present one and the difference is booked as an entry. Setting a wallet goes from the
 * subscription to the parts and then to the total, because later steps read what earlier ones have
 * left. Amounts come in tokens and are multiplied by TOKEN before booking.
 */
import { expirePayment, refundPayment, settlePayment } from "../data/changes/payments.ts";
import { beginTerm, endTerm, keepUntilEnd, newTerm } from "../data/changes/subscription.ts";
import { bookEntry, tellSubscription } from "../data/changes/wallet.ts";
import { PLANS } from "../data/priceList.ts";
import { PARTS, TOKEN, totalOf, walletOf } from "../data/wallet.ts";
import type { World } from "../data/world.ts";
import { idOf } from "../server/patterns.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import type { Service } from "../server/service.ts";
import { readChoice, readNumber, readObject, readText } from "./input.ts";

const CHANNELS = ["SITE", "APPLE", "GOOGLE", "BONUS"] as const;

/** What happens to somebody's money without him. */
export function walletControls(service: Service): Route[] {
  const ownerOf = ({ body }: Call) => service.personOf(readText(body, "user") ?? "owner").id;

  function movePayment({ body, params, world }: Call) {
    // The path names only the payment, so all wallets are searched; the key of the wallet that
    // holds it tells whose money moves.
    for (const [userId, { payments }] of world.wallets) {
      const payment = payments.find(({ id }) => id === params.payment);
      if (!payment) continue;
      const deed = readChoice(body, "do", ["pay", "refund", "expire"]);
      if (deed === "pay") settlePayment(world, userId, payment);
      // `part` 0.5: half of it.
      if (deed === "refund") refundPayment(world, userId, payment, readNumber(body, "part") ?? 1);
      if (deed === "expire") expirePayment(payment);
      return { status: payment.status };
    }
    throw new Refusal(404, "PAYMENT_NOT_FOUND");
  }

  /** An entry in the history makes up the difference. */
  function correct(
    world: World,
    userId: string,
    wanted: number | undefined,
    now: number,
    part?: (typeof PARTS)[number],
  ) {
    // A balance that the body doesn't name counts as no difference. With 5 wanted and 3 * TOKEN
    // there, 2 * TOKEN is credited; with 1 wanted, 2 * TOKEN is debited.
    const difference = wanted === undefined ? 0 : Math.round(wanted * TOKEN) - now;
    if (!difference) return;
    bookEntry(world, userId, {
      direction: difference < 0 ? "DEBIT" : "CREDIT",
      amount: Math.abs(difference),
      part,
      about: { credit_kind: "CORRECTION" },
    });
  }

  function setWallet(call: Call) {
    const { body, world } = call;
    const userId = ownerOf(call);
    const wallet = walletOf(world, userId);
    // First, as tokens come and go with it.
    if (body.subscription !== undefined) setSubscription(world, userId, body);
    for (const part of PARTS) {
      correct(world, userId, readNumber(body, `${part}_balance`), wallet.parts[part], part);
    }
    // The total is taken after the parts are corrected, and what is still lacking or too much goes
    // to "purchased". If the parts now make 80 tokens and 100 are wanted, 20 are credited there.
    correct(world, userId, readNumber(body, "balance"), totalOf(wallet), "purchased");
    wallet.renewalOutcome = readText(body, "renewal_outcome") ?? wallet.renewalOutcome;
  }

  /** Null ends it; what isn't named stays. */
  function setSubscription(world: World, userId: string, body: Call["body"]) {
    const wallet = walletOf(world, userId);
    if (body.subscription === null) {
      // Both are emptied before endTerm runs, so it finds no waiting terms and no renewal.
      Object.assign(wallet, { waiting: [], autorenew: null });
      endTerm(world, userId);
      return;
    }
    const wanted = readObject(body, "subscription");
    const plan = readChoice(
      wanted,
      "plan",
      PLANS.map(({ id }) => id),
    );
    if (plan) {
      // What is left of the old subscription tokens is booked away first, so that the new term
      // doesn't start on top of them.
      correct(world, userId, 0, wallet.parts.subscription, "subscription");
      const channel = readChoice(wanted, "channel", CHANNELS) ?? "SITE";
      beginTerm(world, userId, newTerm(plan, { source: channel === "BONUS" ? "GRANT" : "PAYMENT", channel }));
    }
    const endsAt = readNumber(wanted, "ends_at");
    // Comes after beginTerm, so a given end also replaces that of a term begun just now; without a
    // term it is ignored.
    if (wallet.term && endsAt !== undefined) wallet.term.endsAt = endsAt;
    keepUntilEnd(world, userId);
    if (wanted.autorenew !== undefined) {
      wallet.autorenew = wanted.autorenew ? { card: "•• 4242", currency: "RUB" } : null;
    }
    if (wanted.retry_available !== undefined) {
      const nextAt = readNumber(wanted, "next_attempt_at") ?? null;
      wallet.failedRenewal = wanted.retry_available ? { nextAt } : null;
    }
    // Told last, when term, renewal and retry all have their new values.
    tellSubscription(world, userId);
  }

  /** An app that takes its cost, or anything else that the history can hold. */
  function addEntry(call: Call) {
    const { body, world } = call;
    // The named fields are taken out so that `about` gets only the rest of the body; the
    // installation returns below as id and name, if it is known.
    const { part: _, tokens: __, user: ___, installation, ...about } = body;
    const tokens = readNumber(body, "tokens") ?? 0;
    const app = world.apps.installations.get(idOf(world, readText(body, "installation") ?? ""));
    bookEntry(world, ownerOf(call), {
      direction: tokens < 0 ? "DEBIT" : "CREDIT",
      amount: Math.round(Math.abs(tokens) * TOKEN),
      part: readChoice(body, "part", PARTS),
      about: { ...about, ...(app ? { installation: { id: app.id, name: app.name } } : {}) },
    });
  }

  return [
    route("POST", "/payments/:payment", movePayment),
    route("PUT", "/wallet", setWallet),
    route("POST", "/wallet/entries", addEntry),
    route("GET", "/pushes", ({ world }) => world.pushes),
  ];
}
