/*
 * Tests the purchase of a subscription against a test service, first through the purchase hook
 * alone and then through the whole shop. A fake tab stands in for the bank's page, and the store
 * of pending purchases shows what was recorded. Shop exists only to run the hook inside React and
 * to hand its result to the tests. The stores are shared by the tests, so each test sets them up
 * and clears them afterwards.
 */
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { getSubscription, listPayments } from "@/entities/billing/api";
import { billingCache } from "@/entities/billing/cache";
import { useCurrencyChoice } from "@/entities/billing/currency";
import { usePendingSubscriptionStore } from "@/entities/billing/pendingSubscription";
import type { SubscriptionOverview } from "@/entities/billing/records";
import { useTeamsStore } from "@/entities/teams/store";
import { useViewerStore } from "@/entities/users/viewerStore";
import { serveTests } from "@/shared/lib/testService";
import type { PersonId } from "@/shared/lib/wire/ids";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { PlanShop } from "./PlanShop";
import { useSubscriptionPurchase } from "./useSubscriptionPurchase";

const TEAM = "default";
const { control, signIn } = serveTests();

/**
 * Has just the members a purchase is expected to touch. The spies on close and replace tell
 * whether the tab was shut or sent to the bank.
 */
const bankTab = { close: vi.fn(), location: { replace: vi.fn() }, sessionStorage: { clear() {} } };
const onDone = vi.fn();
/**
 * Set anew on each render of Shop. Tests must read it at the moment of the call, as a copy taken
 * earlier would keep the closure of an older render.
 */
let purchase: ReturnType<typeof useSubscriptionPurchase>;
function Shop({ overview }: { overview: SubscriptionOverview }) {
  purchase = useSubscriptionPurchase(overview, onDone);
  return null;
}

const ANNA = "anna" as PersonId;

beforeEach(async () => {
  await signIn();
  // The spies live as long as the module, so calls from an earlier test would otherwise be counted
  // in the next.
  vi.clearAllMocks();
  vi.stubGlobal("open", () => bankTab);
  useTeamsStore.setState({ activeWorkspaceId: TEAM });
  useViewerStore.setState({ viewer: { uuid: ANNA, name: "Анна" } as never });
  // Vitest runs a function returned from beforeEach after the test. It is wrapped in act because
  // components that are still mounted may render again when the stores change.
  return () =>
    act(async () => {
      usePendingSubscriptionStore.getState().dismiss(ANNA);
      useViewerStore.getState().reset();
      useTeamsStore.getState().reset();
    });
});

const pending = () => usePendingSubscriptionStore.getState().pending[ANNA];
/**
 * Only the total is needed, so a single record is asked for.
 */
const countPayments = async () => (await listPayments(TEAM, { skip: 0, limit: 1 })).total;

/**
 * Renders the hook with a fresh overview and returns an order for the last plan. A plan without a
 * price stops the test here, with a clear reason.
 */
async function openShop() {
  const overview = await getSubscription(TEAM, "RUB");
  await showOnTestPage(
    <QueryClientProvider client={new QueryClient()}>
      <Shop overview={overview} />
    </QueryClientProvider>,
  );
  const plan = overview.plans.at(-1);
  if (!plan?.price) throw new Error("Nothing is sold");
  return { plan, price: plan.price, kind: "UPGRADE" as const, autorenew: false, acquiring: "CLOUD_PAYMENTS" };
}

test("a plan that was paid while the page didn't know isn't sold again", async () => {
  const order = await openShop();
  await act(() => purchase.pay(order));
  expect(bankTab.location.replace).toHaveBeenCalledOnce();
  const count = await countPayments();

  // Paid at the service behind the page's back: Shop keeps its old overview, so the second call
  // has to find out by itself.
  await control("POST", `/payments/${pending()?.paymentId}`, { do: "pay" });
  await act(() => purchase.pay(order));
  expect(await countPayments()).toBe(count);
  // The tab was sent to the bank once, by the first call, and closed once, by the second. Both
  // calls ended in onDone, hence 1, 1, 2.
  expect([bankTab.close, bankTab.location.replace, onDone].map(({ mock }) => mock.calls.length)).toEqual([
    1, 1, 2,
  ]);
});

test("a price that has changed is told before the bank's page opens", async () => {
  const { plan, price, ...order } = await openShop();
  // The page believes in a price of 100, while the service still has the real one.
  const cheaper = { ...plan, price: { ...price, currencyAmount: 100 } };
  await act(() => purchase.pay({ ...order, plan: cheaper }));
  expect(bankTab.location.replace).not.toHaveBeenCalled();
  // The purchase was recorded all the same, at the service's price and not at the 100 the page
  // showed.
  expect(pending()?.currencyAmount).toBe(price.currencyAmount);
});

function Plans({ overview }: { overview: SubscriptionOverview }) {
  return <PlanShop overview={overview} currencies={useCurrencyChoice()} onCreated={onDone} />;
}

test("whoever chooses a plan can say how he pays, though the ways to pay couldn't be loaded before", async () => {
  // The rule fails a single request, so the retry that PlanShop makes when a plan is chosen gets
  // through.
  await control("POST", "/rules", { path: "/client-api/billing/currencies", times: 1, status: 500 });
  // Automatic retries would use up that one failure, and the query would never reach the error
  // state awaited below.
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const { host } = await showOnTestPage(
    <QueryClientProvider client={client}>
      <Plans overview={await getSubscription(TEAM, "UZS")} />
    </QueryClientProvider>,
  );
  const failed = () => client.getQueryState(billingCache.keys.currencies)?.status;
  await act(() => vi.waitFor(() => expect(failed()).toBe("error")));
  // The page hears of it a moment later.
  await act(() => new Promise<void>((next) => setTimeout(next, 20)));
  await act(async () => host.querySelector("button")?.click());
  // Searches the whole body, as a dialog may be rendered outside the host element.
  await act(() => vi.waitFor(() => expect(document.body.textContent).toContain("Payme")));
});
