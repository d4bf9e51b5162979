import { makeOnce } from "@/shared/lib/http/makeOnce";
import { requestTeamRecord, type TeamCall } from "@/shared/lib/session/requestTeam";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import { toBillingError } from "./errors";
import {
  type PurchaseKind,
  parseCreatedPurchase,
  parseCurrencyOptions,
  parseHistoryPage,
  parsePackages,
  parsePaymentLink,
  parsePaymentPage,
  parsePromoReward,
  parsePurchaseEstimate,
  parseRenewalAttempt,
  parseSubscriptionOverview,
  parseSubscriptionPayment,
  parseUpcomingDebits,
  parseWalletBalance,
} from "./records";

/** The card is charged while the client waits. */
const CHARGE_TIMEOUT_MS = 75_000;

/** What is bought, and in which currency; the acquirer only where the service can't know it. */
export type PurchaseRequest = { currency: string; acquiring?: string } & (
  | { packageId: string }
  | { amount: number; amountFractions: number }
);

export interface SubscriptionCheckout {
  planId: string;
  currency: string;
  autorenew: boolean;
  acquiring?: string;
}

async function request<Answer>(
  teamId: string,
  path: string,
  parse: (data: unknown) => Answer | null,
  call?: TeamCall,
): Promise<Answer> {
  try {
    return await requestTeamRecord(teamId, `/billing${path}`, parse, call);
  } catch (error) {
    throw toBillingError(error);
  }
}

const post = <Answer>(
  teamId: string,
  path: string,
  parse: (data: unknown) => Answer | null,
  body?: object,
  signal?: AbortSignal,
) => request(teamId, path, parse, { method: "POST", body, signal });

/** For what brings or costs money: when its answer is lost, the buyer has to look before he tries again. */
const postOnce = <Answer>(...call: Parameters<typeof post<Answer>>) => makeOnce(() => post(...call));

const query = (values: Record<string, string | number | undefined>) => {
  const given = Object.entries(values).filter(([, value]) => value !== undefined);
  return given.length ? `?${new URLSearchParams(given.map(([name, value]) => [name, String(value)]))}` : "";
};

const paymentPath = (paymentId: string) => `/payments/${encodeURIComponent(paymentId)}`;

export const getWalletBalance = (teamId: string, signal?: AbortSignal) =>
  request(teamId, "", parseWalletBalance, { signal });

/** Of `from` ≤ time < `to`. */
export const getBillingHistory = (
  teamId: string,
  { skip, limit, from, to }: { skip: number; limit: number; from?: number; to?: number },
  signal?: AbortSignal,
) => request(teamId, `/history${query({ skip, limit, from, to })}`, parseHistoryPage, { signal });

export const getUpcomingDebits = (teamId: string, signal?: AbortSignal) =>
  request(teamId, "/upcoming", parseUpcomingDebits, { signal });

export const getBillingCurrencies = (teamId: string, signal?: AbortSignal) =>
  request(teamId, "/currencies", parseCurrencyOptions, { signal });

export const getTokenPackages = (teamId: string, currency: string | null, signal?: AbortSignal) =>
  request(teamId, `/packages${query({ channel: "WEB", currency: currency ?? undefined })}`, parsePackages, {
    signal,
  });

function purchaseBody(order: PurchaseRequest) {
  const { currency, acquiring } = order;
  const what =
    "packageId" in order
      ? { package_id: order.packageId }
      : { amount: order.amount, amount_fractions: order.amountFractions };
  return { currency, ...(acquiring && { acquiring }), ...what };
}

export const estimatePurchase = (teamId: string, order: PurchaseRequest, signal?: AbortSignal) =>
  post(teamId, "/purchase/estimate", parsePurchaseEstimate, purchaseBody(order), signal);

export const createPurchase = (teamId: string, order: PurchaseRequest) =>
  postOnce(teamId, "/purchase", parseCreatedPurchase, { ...purchaseBody(order), method: "LINK" });

/** A fresh way to the bank's page of a payment that waits. */
export const getPaymentLink = (teamId: string, paymentId: string) =>
  post(teamId, `${paymentPath(paymentId)}/link`, parsePaymentLink);

export const listPayments = (
  teamId: string,
  { skip, limit, createdTo }: { skip: number; limit: number; createdTo?: number },
  signal?: AbortSignal,
) =>
  request(teamId, `/payments${query({ skip, limit, created_to: createdTo })}`, parsePaymentPage, { signal });

/** The address of a paid payment's receipt. */
export const getPaymentDocumentLink = (teamId: string, paymentId: string) =>
  post(teamId, `${paymentPath(paymentId)}/document-link`, (data) => asText(asRecord(data)?.document_url));

export const activatePromoCode = (teamId: string, code: string) =>
  postOnce(teamId, "/promo-codes/activate", parsePromoReward, { code });

export const getSubscription = (teamId: string, currency: string | null, signal?: AbortSignal) =>
  request(
    teamId,
    `/subscription${query({ currency: currency ?? undefined })}`,
    (data) => parseSubscriptionOverview(asRecord(data) ?? {}),
    { signal },
  );

export function buySubscription(teamId: string, kind: PurchaseKind, checkout: SubscriptionCheckout) {
  const { planId, currency, autorenew, acquiring } = checkout;
  const isUpgrade = kind === "UPGRADE";
  return postOnce(
    teamId,
    isUpgrade ? "/subscription/upgrades" : "/subscription/payments",
    parseSubscriptionPayment,
    {
      ...(!isUpgrade && { when: kind === "START" ? "NOW" : "NEXT" }),
      channel: "ACQUIRING",
      plan_id: planId,
      currency,
      autorenew,
      ...(acquiring && { acquiring }),
    },
  );
}

/** Gives whether a card was forgotten: false when it was off already. */
export function disableAutorenewal(teamId: string): Promise<boolean> {
  const wasOn = (data: unknown) => asRecord(data)?.card_deleted === true;
  const disable = () => request(teamId, "/subscription/autorenewal", wasOn, { method: "DELETE" });
  // Asked again, the service says that it was off already: by what was asked first.
  return makeOnce(disable, () => disable().then(() => true));
}

/** Charges the card at once, with no page of the bank between. */
export const retryRenewal = (teamId: string) =>
  makeOnce(() =>
    request(teamId, "/subscription/renewal-attempts", parseRenewalAttempt, {
      method: "POST",
      body: {},
      timeoutMs: CHARGE_TIMEOUT_MS,
    }),
  );

/** Begins a waiting term now. */
export const activateSubscription = (teamId: string, termId: string) =>
  makeOnce(
    () => post(teamId, "/subscription/activations", () => true, { subscription_id: termId }),
    async () => (await getWalletBalance(teamId)).subscription?.term?.id === termId || null,
  );
