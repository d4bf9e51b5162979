import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { parseInstallation } from "@/entities/apps/records";
import { appSlotCapacity } from "@/entities/billing/appSlotCapacity";
import { parseSubscriptionOverview, type RenewalAttempt } from "@/entities/billing/records";
import { useViewerStore } from "@/entities/users/viewerStore";
import { showOnTestPage } from "@/shared/ui/showOnTestPage";
import { countRunningOwnedApps } from "./appSlots";
import {
  activationConsequencesText,
  autorenewStatusText,
  renewalAttemptText,
  termRemainingText,
} from "./cardTexts";
import { useNoticeDismissal } from "./useNoticeDismissal";

const NOW = Date.UTC(2026, 1, 12, 12);
const HOUR = 3_600_000;
const DAY = 24 * HOUR;

const waitingTerm = { id: "next", plan: { id: "start", name: "Старт" }, source: "GRANT", tokens: 5 };
function overview(change: object = {}) {
  const state = parseSubscriptionOverview({
    current_subscription: {
      id: "now",
      plan: { id: "team", name: "Команда" },
      source: "PAYMENT",
      channel: "SITE",
      tokens: 10,
      starts_at: NOW - DAY,
      ends_at: NOW + 3 * DAY,
    },
    limits: { max_running_installations: 10 },
    autorenew: { enabled: false },
    ...change,
  });
  if (!state?.term) throw new Error("no term");
  return { ...state, term: state.term };
}

test.each([
  [2 * HOUR, "ещё 1 день"],
  [3 * DAY, "ещё 3 дня"],
  [3 * DAY + 1, "ещё 4 дня"],
  [-DAY, "ещё 1 день"],
])("a term that ends in %d ms has %s", (left, text) => {
  expect(termRemainingText({ ...overview().term, endsAt: NOW + left }, NOW)).toContain(text);
});

test("a new term of 30 days has no more of them by a clock that is late", () => {
  const term = { ...overview().term, startsAt: NOW, endsAt: NOW + 30 * DAY };
  expect(termRemainingText(term, NOW - 60_000)).toContain("ещё 30 дней");
});

const CARD = { enabled: true, card_mask: "•• 4242", currency: "RUB", currency_amount: 99_000 };
test.each([
  [{ autorenew: CARD }, /^Продлится 15 февраля: спишем 990,00.₽ с карты •• 4242$/],
  [{ autorenew: { ...CARD, currency_amount: null } }, /^Автопродление картой •• 4242$/],
  [
    { autorenew: CARD, waiting_subscriptions: [{ ...waitingTerm, source: "PAYMENT" }] },
    /^Автопродление картой •• 4242$/,
  ],
  [{ autorenew: CARD, waiting_subscriptions: [waitingTerm] }, /^Продлится 15 февраля: спишем/],
  [{ autorenew: null }, /^Не удалось загрузить автопродление$/],
  [{}, /^Срок не продлится сам/],
  [{ waiting_subscriptions: [waitingTerm] }, /^null$/],
])("%j: %s", (change, text) => {
  const state = overview(change);
  expect(String(autorenewStatusText(state, state.term, NOW))).toMatch(text);
});

test.each([
  ["PAID", { isInProgress: true }, /^Банк отвечает долго/],
  ["DECLINED", { isCardForgotten: true }, /^Карта отвязана/],
  ["INSUFFICIENT_FUNDS", { reason: "Лимит." }, /^Не хватило денег на карте. Лимит.$/],
  ["NEW_ONE", {}, /^Не получилось/],
] as const)("a charge that ended as %s with %j: %s", (outcome, change, text) => {
  const attempt: RenewalAttempt = { outcome, isInProgress: false, isCardForgotten: false, reason: null };
  expect(renewalAttemptText({ ...attempt, ...change })).toMatch(text);
});

test("who begins a smaller plan early is told which apps stop", () => {
  const plans = [{ id: "start", name: "Старт", max_running_installations: 3 }];
  const state = overview({ plans, waiting_subscriptions: [waitingTerm] });
  const [next] = state.waiting;
  if (!next) throw new Error("nothing waits");
  expect(activationConsequencesText(state, next)).toContain("У «Старт» предел — до 3 приложений");
  expect(activationConsequencesText({ ...state, plans: [] }, next)).toContain("чем сейчас (до 10)");
  const larger = state.plans.map((plan) => ({ ...plan, maxRunningApps: 10 }));
  expect(activationConsequencesText({ ...state, plans: larger }, next)).not.toContain("остановятся");
});

test("only the viewer's own running apps take places", () => {
  const apps = [{}, { is_owner: true }, { is_owner: false }, { status: " Exited " }, { is_stopped: true }];
  const installed = apps.flatMap((app, id) => parseInstallation({ id: `${id}`, ...app }) ?? []);
  expect(countRunningOwnedApps(installed)).toBe(2);
  const capacity = (max: number) => {
    const state = overview();
    return appSlotCapacity({ ...state, limits: { ...state.limits, maxRunningApps: max } }, 2);
  };
  expect([3, 2, 0].map(capacity)).toEqual([{ kind: "free", free: 1 }, { kind: "full" }, { kind: "unknown" }]);
  expect(appSlotCapacity({ ...overview(), term: null }, 0)).toEqual({ kind: "none" });
});

let notice: ReturnType<typeof useNoticeDismissal>;
function Notice({ kind }: { kind: string }) {
  notice = useNoticeDismissal(kind);
  return notice.isDismissed ? "hidden" : "shown";
}
const see = async (kind: string) => (await showOnTestPage(<Notice kind={kind} />)).host.textContent;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"], now: NOW });
  return () => vi.useRealTimers();
});

test("a hidden notice stays away for its reason and its reader only; that there is no subscription for a week", async () => {
  const signIn = (id: string) =>
    act(async () => useViewerStore.setState({ viewer: { uuid: id, name: "" } as never }));
  await signIn("anna");
  await see("none");
  await act(async () => notice.dismiss());
  vi.setSystemTime(NOW + 7 * DAY - 1);
  expect([await see("none"), await see("retry:now")]).toEqual(["hidden", "shown"]);
  await signIn("boris");
  expect(await see("none")).toBe("shown");
  await signIn("anna");
  vi.setSystemTime(NOW + 7 * DAY);
  expect(await see("none")).toBe("shown");
});
