import { createPayment, openForm } from "../data/changes/payments.ts";
import { CURRENCIES, type Currency, PACKS, priceIn, TAX_PERCENT } from "../data/priceList.ts";
import { amountView, paymentView } from "../data/views/wallet.ts";
import { type Payment, TOKEN, walletOf } from "../data/wallet.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import { numberIn, textOf } from "./input.ts";

/** More than this is no purchase but a mistake, and couldn't be counted exactly. */
const MOST_TOKENS = 1_000_000_000;
const LARGEST_PAGE = 20;

/** The currency of a payment, once it is clear who takes it. */
export function currencyOf({ body }: Call): Currency & { acquiring: string } {
  const currency = CURRENCIES.find(({ code }) => code === body.currency);
  if (!currency) throw new Refusal(400, "CURRENCY_NOT_FOUND");
  const { acquirings } = currency;
  const named = textOf(body.acquiring);
  if (!named && acquirings.length > 1) throw new Refusal(400, "ACQUIRING_AMBIGUOUS");
  const acquiring = acquirings.find((code) => code === (named ?? acquirings[0]));
  if (!acquiring) throw new Refusal(400, "CURRENCY_NOT_SUPPORTED_BY_ACQUIRING");
  return { ...currency, acquiring };
}

function orderOf(call: Call) {
  const { body } = call;
  const { code, least, rate } = currencyOf(call);
  if (body.package_id !== undefined) {
    const pack = PACKS.find(({ id }) => id === body.package_id);
    if (!pack) throw new Refusal(400, "PACKAGE_NOT_FOUND");
    const price = priceIn(pack, code);
    if (!price) throw new Refusal(400, "PACKAGE_PRICE_NOT_SET");
    return { currency: code, price: price.currency_amount, tokens: pack.tokens * TOKEN, pack };
  }
  const amount = Number(body.amount);
  if (!Number.isInteger(amount) || amount <= 0) throw new Refusal(400, "VALIDATION_ERROR");
  if (amount > MOST_TOKENS) throw new Refusal(400, "CURRENCY_AMOUNT_NOT_ACCEPTED");
  const price = Math.ceil(amount * rate);
  if (price < least) {
    throw new Refusal(400, "AMOUNT_BELOW_MINIMUM", { data: { min_currency_amount: least, currency: code } });
  }
  return { currency: code, price, tokens: amount * TOKEN, pack: null };
}

function estimate(call: Call): unknown {
  const { currency, pack, price, tokens } = orderOf(call);
  return {
    currency,
    currency_amount: price,
    ...amountView(tokens),
    fraction_scale: TOKEN,
    tax_rate_percent: String(TAX_PERCENT),
    tax_amount: Math.round((price * TAX_PERCENT) / (100 + TAX_PERCENT)),
    package: pack && { id: pack.id, name: pack.name, tokens: pack.tokens },
  };
}

function purchase(call: Call): unknown {
  const { body, origin, userId, world } = call;
  if (body.method !== "LINK") throw new Refusal(400, "ACQUIRING_METHOD_NOT_SUPPORTED");
  const { currency, price, tokens } = orderOf(call);
  const payment = createPayment(world, userId, { currency, price, tokens, subscription: null });
  return {
    payment_id: payment.id,
    ...openForm(world, payment, origin),
    currency,
    currency_amount: price,
    ...amountView(tokens),
    fraction_scale: TOKEN,
  };
}

function listPayments({ world, userId, query }: Call): unknown {
  const until = Number(query.get("created_to") ?? Number.POSITIVE_INFINITY);
  const found = walletOf(world, userId)
    .payments.filter(({ createdAt }) => createdAt <= until)
    .reverse();
  const limit = numberIn(query, "limit", LARGEST_PAGE, Number.MAX_SAFE_INTEGER);
  if (limit > LARGEST_PAGE) throw new Refusal(400, "LIMIT_TOO_LARGE", { data: { max_limit: LARGEST_PAGE } });
  const skip = numberIn(query, "skip", 0, found.length);
  const items = found.slice(skip, skip + limit).map(paymentView);
  return { items, total: found.length, fraction_scale: TOKEN };
}

function paymentOf({ world, userId, params }: Call): Payment {
  const payment = walletOf(world, userId).payments.find(({ id }) => id === params.payment);
  if (!payment) throw new Refusal(404, "PAYMENT_NOT_FOUND");
  return payment;
}

function reopen(call: Call): unknown {
  const payment = paymentOf(call);
  if (payment.status === "EXPIRED") throw new Refusal(400, "PAYMENT_EXPIRED");
  if (payment.status !== "CREATED") throw new Refusal(400, "PAYMENT_ALREADY_PAID");
  return openForm(call.world, payment, call.origin);
}

function documentLink(call: Call): unknown {
  const { id, status } = paymentOf(call);
  if (status !== "PAID") throw new Refusal(400, "PAYMENT_NOT_PAID");
  return { document_url: `${call.world.bankUrl}/documents/${id}` };
}

export const paymentRoutes: Route[] = [
  route("GET", "/billing/currencies", ({ world, userId }) => ({
    items: CURRENCIES.map(({ acquirings, code }) => ({ currency: code, acquirings })),
    selected: world.people.get(userId)?.currency ?? null,
  })),
  route("GET", "/billing/packages", ({ query }) => ({
    items: PACKS.map((pack) => ({
      id: pack.id,
      name: pack.name,
      tokens: pack.tokens,
      price: priceIn(pack, query.get("currency") ?? "RUB"),
    })),
    fraction_scale: TOKEN,
  })),
  route("POST", "/billing/purchase/estimate", estimate),
  route("POST", "/billing/purchase", purchase),
  route("GET", "/billing/payments", listPayments),
  route("POST", "/billing/payments/:payment/link", reopen),
  route("POST", "/billing/payments/:payment/document-link", documentLink),
];
