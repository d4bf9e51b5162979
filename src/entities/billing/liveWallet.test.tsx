/*
 * Checks the wallet's hooks and API calls against a test service, whose state the tests change
 * through `control`. Small components render nothing and hand their hooks' results to module
 * variables, which the tests then read. Since news arrives by events and refetches, most
 * expectations wait with vi.waitFor. Each test signs in first and afterwards drops sockets,
 * planned refetches, the teams store and the token.
 */
import { QueryClient, QueryClientProvider, useQuery } from "@tanstack/react-query";
import type { ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { useTeamsStore } from "@/entities/teams/store";
import { makeMoney, moneyToNumber } from "@/shared/lib/money/money";
import { cancelRefetches } from "@/shared/lib/query/refetchSoon";
import { disconnectAllTeamSockets } from "@/shared/lib/realtime/teamSockets";
import { clearAccessToken } from "@/shared/lib/storage/accessToken";
import { serveTests } from "@/shared/lib/testService";
import {
  activatePromoCode,
  activateSubscription,
  buySubscription,
  createPurchase,
  disableAutorenewal,
  estimatePurchase,
  getBillingCurrencies,
  getBillingHistory,
  getPaymentDocumentLink,
  getPaymentLink,
  getSubscription,
  getTokenPackages,
  getUpcomingDebits,
  getWalletBalance,
  listPayments,
  retryRenewal,
} from "./api";
import { billingCache } from "./cache";
import { useCurrencyChoice } from "./currency";
import { localMonthRange } from "./days";
import type { HistoryMonth } from "./historyTail";
import { usePendingPaymentsStore } from "./pendingPayments";
import { useBillingBalanceQuery } from "./queries";
import { useBillingRealtime } from "./realtime";
import type { WalletBalance } from "./records";
import { billingErrorText } from "./texts";

const TEAM = "default";
const ORDER = { currency: "RUB", acquiring: "CLOUD_PAYMENTS", packageId: "pack-100" };

const { control, joined, signIn } = serveTests();

/**
 * Serves both the first load of the month and the realtime hook. Only the first 100 entries from
 * that time are asked for, and the result is cut down to the shape that the month is cached in.
 */
async function fetchHistorySince(teamId: string, from: number): Promise<HistoryMonth> {
  const { transactions, fractionScale } = await getBillingHistory(teamId, { skip: 0, limit: 100, from });
  return { transactions, fractionScale };
}

/**
 * Overwritten on each render of Wallet, so a value that is expected to change has to be read again
 * inside waitFor.
 */
let wallet: WalletBalance | undefined;
let month: HistoryMonth | undefined;

function Wallet() {
  useBillingRealtime({ teamId: TEAM, enabled: true, fetchHistorySince });
  wallet = useBillingBalanceQuery().data;
  const now = new Date();
  const [year, index] = [now.getFullYear(), now.getMonth()];
  // The same key that refreshHistoryTail looks up. Being mounted gives the query an observer;
  // without one a pass would only mark the month as stale. With endless staleTime, age alone never
  // causes a new read.
  month = useQuery({
    queryKey: billingCache.keys.historyMonth(year, index),
    queryFn: () => fetchHistorySince(TEAM, localMonthRange(year, index).start),
    staleTime: Number.POSITIVE_INFINITY,
  }).data;
  return null;
}

let choice: ReturnType<typeof useCurrencyChoice> | undefined;

function Choice() {
  choice = useCurrencyChoice();
  return null;
}

beforeEach(async () => {
  await signIn();
  useTeamsStore.setState({ activeWorkspaceId: TEAM });
  // Left as they were, the last test's values would satisfy the wait for loading before anything
  // has loaded.
  wallet = month = undefined;
  // Vitest runs the function returned here as cleanup after the test.
  return () => {
    disconnectAllTeamSockets();
    cancelRefetches();
    useTeamsStore.getState().reset();
    clearAccessToken();
  };
});

function open(page: ReactNode): QueryClient {
  // A new client for each page, so neither cached data nor the state of the history passes, which
  // is kept per client, carries over.
  const client = new QueryClient();
  // The element is never attached to the document; tests look at the variables, not at markup.
  const root = createRoot(document.createElement("div"));
  onTestFinished(() => root.unmount());
  root.render(<QueryClientProvider client={client}>{page}</QueryClientProvider>);
  return client;
}

async function openWallet() {
  const client = open(<Wallet />);
  // An event sent before the topic is joined could be missed, so tests that rely on events start
  // from here.
  await joined("billing:user");
  // expect.anything() matches neither null nor undefined, so this holds only once both queries
  // have data.
  await vi.waitFor(() =>
    expect([wallet?.total, month?.transactions]).toEqual([expect.anything(), expect.anything()]),
  );
  return client;
}
/**
 * Gives 0 while no wallet has been read, so take a starting value only after the load.
 */
const balance = () => moneyToNumber(wallet?.total ?? makeMoney(0, 0, 1));

test("what an app spends leaves the balance on screen and stands in its history", async () => {
  await openWallet();
  const [before, entries] = [balance(), month?.transactions.length ?? 0];
  await control("POST", "/wallet/entries", { tokens: -12.5, resource_kind: "AI" });
  await vi.waitFor(() => expect(balance()).toBe(before - 12.5));
  // The subscription must outlive the event: setBalance lays the patch over what is known instead
  // of replacing it.
  expect(wallet?.subscription).toBeTruthy();
  // The history is refreshed separately from the balance, so it needs a wait of its own.
  await vi.waitFor(() => expect(month?.transactions).toHaveLength(entries + 1));
  // The amount carries no minus sign: 12 whole and 500_000 of 1e6 parts make 12.5. The new entry
  // comes first because the month is sorted newest first.
  expect(month?.transactions[0]).toMatchObject({ resourceKind: "AI", amount: makeMoney(12, 500_000, 1e6) });
});

test("what is spent before the first events can come is there as well", async () => {
  // Has to be set before the page opens, or the first attempt to join would not meet the refusal.
  await control("POST", "/topics", { topic: "billing:user", do: "refuse", reason: "busy", times: 1 });
  // Not openWallet, which waits for the join that is refused here at first.
  open(<Wallet />);
  await vi.waitFor(() => expect([wallet?.total, month]).toEqual([expect.anything(), expect.anything()]));
  const [before, entries] = [balance(), month?.transactions.length ?? 0];
  await control("POST", "/wallet/entries", { tokens: -7, resource_kind: "AI" });
  await vi.waitFor(() => expect(balance()).toBe(before - 7));
  await vi.waitFor(() => expect(month?.transactions).toHaveLength(entries + 1));
});

test("a payment is known as paid at once, and late news of it doesn't turn the balance back", async () => {
  await openWallet();
  const before = balance();
  const { paymentId } = await createPurchase(TEAM, ORDER);
  await control("POST", `/payments/${paymentId}`, { do: "pay" });
  await vi.waitFor(() => expect(balance()).toBe(before + 100_000));
  // Read without a wait: by the time the balance has grown, the payment must already be settled.
  const { settled } = usePendingPaymentsStore.getState();
  expect(settled.get(paymentId)).toBe("paid");

  // With a time of 1 this event is older than anything on screen, and its balance of 1 would be
  // plain to see if it were taken over.
  const late = { balance: 1, fraction_scale: 1, created_at: 1, payment_id: "late", direction: "CREDIT" };
  await control("POST", "/events", { topic: "billing:user", event: "balance_changed", payload: late });
  // Once "late" is settled the event has been handled; only then does an unchanged balance prove
  // anything.
  await vi.waitFor(() => expect(usePendingPaymentsStore.getState().settled.get("late")).toBe("paid"));
  expect(balance()).toBe(before + 100_000);
});

test("a wallet that an event came before is still read whole", async () => {
  const client = await openWallet();
  // With the query gone, setBalance finds no known wallet and so must mark its partial one for a
  // full read.
  client.removeQueries({ queryKey: billingCache.keys.balance });
  billingCache.setBalance(client, { total: makeMoney(1, 0, 1) });
  // Checked with no await before it, as a finished refetch would clear the mark.
  expect(client.getQueryState(billingCache.keys.balance)?.isInvalidated).toBe(true);
});

test("prices follow the chosen currency at once, and the profile keeps it", async () => {
  open(<Choice />);
  await vi.waitFor(() => expect(choice).toMatchObject({ codes: ["RUB", "UZS"], currency: "RUB" }));
  choice?.change("UZS");
  await vi.waitFor(() => expect(choice?.currency).toBe("UZS"));
  // Asks the service itself, because the hook shows the pick before it has been saved.
  await vi.waitFor(async () => expect((await getBillingCurrencies(TEAM)).selected).toBe("UZS"));
});

// The steps build on each other: the document exists only after the payment, and the features are
// switched last because that changes what the wallet returns.
test("the client understands every answer of the wallet", async () => {
  const { subscription, parts } = await getWalletBalance(TEAM);
  expect([subscription?.term?.plan.name, parts?.purchased.scale]).toEqual([expect.any(String), 1e6]);
  expect((await getBillingCurrencies(TEAM)).items.length).toBeGreaterThan(1);
  expect((await getTokenPackages(TEAM, "RUB")).items).toHaveLength(4);
  const { installations, periodUnit, total } = await getUpcomingDebits(TEAM);
  expect([installations[0]?.total, periodUnit, total]).toEqual([expect.anything(), "DAY", expect.anything()]);

  const custom = { currency: "RUB", acquiring: "CLOUD_PAYMENTS", amount: 200_000, amountFractions: 0 };
  const estimate = await estimatePurchase(TEAM, custom);
  const { currencyAmount, paymentId, paymentUrl } = await createPurchase(TEAM, custom);
  expect(currencyAmount).toBe(estimate.currencyAmount);
  // Asking for the link again gives a different one from that of the purchase.
  expect((await getPaymentLink(TEAM, paymentId)).paymentUrl).not.toBe(paymentUrl);
  // The same call is refused before the payment and succeeds after it.
  await expect(getPaymentDocumentLink(TEAM, paymentId)).rejects.toMatchObject({ code: "PAYMENT_NOT_PAID" });
  await control("POST", `/payments/${paymentId}`, { do: "pay" });
  expect(await getPaymentDocumentLink(TEAM, paymentId)).toContain("http");
  const { items } = await listPayments(TEAM, { skip: 0, limit: 20 });
  expect(items[0]).toMatchObject({ id: paymentId, status: "PAID", amount: makeMoney(200_000, 0, 1e6) });

  const { plans, waiting } = await getSubscription(TEAM, "RUB");
  expect(plans).toHaveLength(3);
  const checkout = { currency: "RUB", acquiring: "CLOUD_PAYMENTS", autorenew: false };
  const bought = await buySubscription(TEAM, "UPGRADE", { ...checkout, planId: plans.at(-1)?.id ?? "" });
  expect(bought).toMatchObject({ purchaseKind: "UPGRADE", paymentUrl: expect.any(String) });
  await expect(activateSubscription(TEAM, waiting[0]?.id ?? "")).rejects.toMatchObject({
    code: "CURRENT_SUBSCRIPTION_PAID",
  });
  // The reason is read from the `data` of the refusal's body, which BillingRequestError carries
  // along.
  await expect(retryRenewal(TEAM)).rejects.toMatchObject({ data: { reason: "NO_RETRYABLE_ATTEMPT" } });
  // The calls run one after the other: the first switches autorenewal off, the second finds
  // nothing left to switch.
  expect([await disableAutorenewal(TEAM), await disableAutorenewal(TEAM)]).toEqual([true, false]);
  expect(await activatePromoCode(TEAM, "PLAN")).toMatchObject({
    isSubscription: true,
    subscription: { planName: expect.any(String), hasStarted: false },
  });

  await control("PUT", "/features", { subscriptions: false });
  // The field has to be absent altogether; one that is present but null would fail here.
  expect(await getWalletBalance(TEAM)).not.toHaveProperty("subscription");
});

test("what was paid for or switched though its answer was lost isn't called failed", async () => {
  // The service does its work but the reply never arrives, so the client can't tell success from
  // failure by itself.
  const loseAnswerTo = (path: string) => control("POST", "/rules", { path: `**/${path}`, lose: true });
  // A bonus subscription with autorenewal on leaves something to switch off below. In the test
  // above, activation was refused with CURRENT_SUBSCRIPTION_PAID; here it has to go through.
  await control("PUT", "/wallet", { subscription: { plan: "start", channel: "BONUS", autorenew: true } });
  await loseAnswerTo("promo-codes/activate");
  // The catch turns the rejection into a value, so that its text can be compared. That text asks
  // the user to check before trying again.
  const failure = await activatePromoCode(TEAM, "PLAN").catch((error: unknown) => error);
  expect(billingErrorText(failure)).toBe("Ответ не пришёл. Проверьте, прежде чем повторять");

  await loseAnswerTo("subscription/autorenewal");
  // Unlike the promo code, a lost answer here must still end in true, not in an error.
  expect(await disableAutorenewal(TEAM)).toBe(true);

  const [bonus] = (await getSubscription(TEAM, "RUB")).waiting;
  await loseAnswerTo("subscription/activations");
  expect(await activateSubscription(TEAM, bonus?.id ?? "")).toBe(true);
});
