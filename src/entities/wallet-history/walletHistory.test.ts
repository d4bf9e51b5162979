// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { localMonthRange } from "@/entities/billing/days";
import { parseHistoryPage } from "@/entities/billing/records";
import { makeMoney } from "@/shared/lib/money/money";
import { clearAccessToken } from "@/shared/lib/storage/accessToken";
import { serveTests } from "@/shared/lib/testService";
import { entryTitleAndKind } from "./entryTexts";
import { filterHistory, groupDayEntries, installationsInHistory, spendByInstallation } from "./ledger";
import { loadWalletHistoryRange, loadWalletHistorySince } from "./load";
import { monthOf, readMonth, shiftMonth, writeMonth } from "./months";
import { nextHistoryLimit } from "./pageSize";

const TEAM = "default";
const { control, signIn } = serveTests();

// Vitest runs what this hook returns after each test, so the access token doesn't outlive it.
beforeEach(async () => {
  await signIn();
  return clearAccessToken;
});

type Answer = Response | undefined;

/** Sees each request for history, and may answer in the service's place. */
function watchPages(answer: (asked: { skip: number; limit: number }) => Answer | Promise<Answer>) {
  // Taken at each call, so a second watcher wraps the first, which then sees only what the second
  // lets through.
  const { fetch } = globalThis;
  vi.stubGlobal("fetch", async (path: string, init: RequestInit) => {
    const query = new URLSearchParams(path.split("?")[1]);
    const asked = { skip: Number(query.get("skip")), limit: Number(query.get("limit")) };
    return (path.includes("/billing/history") && (await answer(asked))) || fetch(path, init);
  });
}

const refuse = (status: number, body: object) => Response.json(body, { status });

function lastMonths(count: number) {
  const now = monthOf(Date.now());
  const first = shiftMonth(now, 1 - count);
  const { start: from } = localMonthRange(first.year, first.month);
  return { from, to: localMonthRange(now.year, now.month).end, isClosed: false };
}

// Loads the range once as the measure, then again in small pages with an entry booked midway. The
// steps depend on their order: the page size learnt and the entry booked are used further down.
test("a month is whole, however small the pages are and whatever is booked meanwhile", async () => {
  const range = lastMonths(2);
  const { transactions: expected, fractionScale } = await loadWalletHistoryRange(TEAM, range);
  expect([expected.length > 10, fractionScale]).toEqual([true, 1e6]);

  const limits: number[] = [];
  watchPages(async ({ skip, limit }) => {
    limits.push(limit);
    if (limit > 5) return refuse(400, { error_code: "LIMIT_TOO_LARGE", data: { max_limit: 5 } });
    // Booked before the second page is answered. The later pages end at the newest entry of the
    // first, so this one must not push others over a page edge.
    if (skip === 5) await control("POST", "/wallet/entries", { tokens: -1, resource_kind: "AI" });
  });
  expect((await loadWalletHistoryRange(TEAM, range)).transactions).toEqual(expected);
  expect([limits[0], limits[1]]).toEqual([100, 5]);

  const newest = expected[0]?.createdAt ?? 0;
  const tail = await loadWalletHistorySince(TEAM, newest + 1);
  expect(tail?.transactions).toMatchObject([{ resourceKind: "AI", amount: makeMoney(1, 0, 1e6) }]);
  // Only the very first request was too large: both loaders share the size learnt from it.
  expect(limits.filter((limit) => limit > 5)).toHaveLength(1);
  // More than it may ask for.
  expect(await loadWalletHistorySince(TEAM, 0)).toBeNull();

  // A page in the middle fails while the others still pass through the watcher above; the whole
  // load has to reject.
  watchPages(({ skip }) => (skip === 10 ? refuse(500, { error_code: "INTERNAL_ERROR" }) : undefined));
  await expect(loadWalletHistoryRange(TEAM, range)).rejects.toMatchObject({ status: 500 });
});

test.each([
  [100, 50, 50],
  [100, 200, 50],
  [100, null, 30],
  [30, null, 15],
  [3, 0, 1],
])("of pages of %i, when the service takes %s, %i are asked for next", (refused, largest, next) => {
  // For 100 and 200 the named size is capped at 100, isn't below the refused one, and gives way to
  // half of that, 50. For 3 and 0 no size counts as named, 30 is cut to 3, and its half is rounded
  // down to 1.
  expect(nextHistoryLimit(refused, largest)).toBe(next);
});

const NOW = { year: 2026, month: 0 };

test.each([
  ["2025-03", { year: 2025, month: 2 }, "2025-03"],
  ["2026-01", NOW, null],
  ["2026-02", NOW, null],
  ["2025-13", NOW, null],
  ["2025-3", NOW, null],
  [null, NOW, null],
])("the address %s shows the month %o", (text, month, written) => {
  // Text that doesn't match leaves NaN for year and month; no comparison with NaN holds, so the
  // current month is taken.
  expect(readMonth(text, NOW)).toEqual(month);
  expect(writeMonth(month, NOW)).toBe(written);
  // From January 2026 one step back is place 24311, which gives 2025 and month 11; the step
  // forward has to undo it.
  expect(shiftMonth(shiftMonth(month, -1), 1)).toEqual(month);
});

/**
 * Runs raw entries through the real parser. Unless told otherwise, each is a debit of 1.60 with
 * its index as id, a millisecond older than the one before it, so the list is newest first.
 */
function read(...entries: object[]) {
  const transactions = entries.map((entry, id) => ({
    id,
    direction: "DEBIT",
    created_at: Date.UTC(2026, 0, 9) - id,
    amount: 1,
    amount_fractions: 60,
    ...entry,
  }));
  return parseHistoryPage({ total: 9, fraction_scale: 100, transactions })?.transactions ?? [];
}

const SHOP = { id: 1, name: "Лавка" };
const MILL = { id: 2, name: "" };

test("what an app costs adds up; fines and credits are no costs", () => {
  const entries = read(
    { installation: MILL, resource_kind: "AI" },
    { installation: SHOP, resource_kind: "AI" },
    { installation: SHOP, direction: "CREDIT", credit_kind: "BONUS" },
    { installation: SHOP, resource_kind: "AI" },
    { installation: SHOP, resource_kind: "NEWER" },
    { installation: SHOP, credit_kind: "FINE" },
    { credit_kind: "REFUND" },
  );
  // The shop's three debits of 1.60 make 4.80. The kind "NEWER" counts in the sum but isn't listed
  // among the kinds.
  expect(spendByInstallation(entries, 100)).toEqual([
    { id: "1", name: "Лавка", total: makeMoney(4, 80, 100), resourceKinds: ["AI"] },
    { id: "2", name: null, total: makeMoney(1, 60, 100), resourceKinds: ["AI"] },
  ]);
  expect(spendByInstallation(read({ installation: SHOP, amount: "?" }), 100)[0]?.total).toBeNull();

  const idsOf = (list: typeof entries) => list.map(({ id }) => id).join("");
  const groups = groupDayEntries(entries).map(({ transactions }) => idsOf(transactions));
  // Entries 1 and 3 share an app and a kind, so the credit between them doesn't part them; 4
  // differs in kind.
  expect(groups).toEqual(["0", "13", "2", "4", "5", "6"]);
  // The fine, 5, is spend for the filter although it is left out of the app's costs above.
  expect(idsOf(filterHistory(entries, { type: "spend", app: "1" }))).toBe("1345");
  expect(idsOf(filterHistory(entries, { type: "other", app: null }))).toBe("6");
  expect(installationsInHistory(entries)).toEqual([
    { id: "2", name: "2" },
    { id: "1", name: "Лавка" },
  ]);
});

const APP = { name: { en: "Mill", ru: " Мельница " } };

// Rows without a third value expect no second line.
test.each([
  [{ installation: SHOP, resource_kind: "STORAGE" }, "Лавка", "Хранилище"],
  [{ installation: SHOP, credit_kind: "FINE", fine_reason: "ABUSE" }, "Штраф", "Злоупотребление"],
  [{ installation: SHOP, credit_kind: "REFUND" }, "Возврат", null],
  [{ installation: MILL, resource_kind: "NEWER" }, "Списания", null],
  [{ credit_kind: "APP_PURCHASE_HOLD", app_purchase: { kind: "FORK", app: APP } }, "Покупка копии: Мельница"],
  [{ credit_kind: "APP_PURCHASE_HOLD" }, "Покупка приложения"],
  [{ credit_kind: "APP_TRANSFER_HOLD", app_transfer: { items: [APP, SHOP] } }, "Получение: Мельница, Лавка"],
  [{ direction: "CREDIT", credit_kind: "BONUS", promo_code: { code: "BREAD" } }, "Промокод BREAD"],
  [{ direction: "CREDIT", credit_kind: "BONUS" }, "Бонус"],
  [{ direction: "CREDIT", credit_kind: "NEWER" }, "Пополнения"],
])("%o is told as «%s»", (entry, title, kind = null) => {
  expect(read(entry).map(entryTitleAndKind)).toEqual([{ title, kind }]);
});
