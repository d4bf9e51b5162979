import type { Installation } from "../data/apps.ts";
import { addTerm, newTerm } from "../data/changes/subscription.ts";
import { bookEntry } from "../data/changes/wallet.ts";
import { PROMO_CODES, planOf } from "../data/priceList.ts";
import { amountView, entryView, walletView } from "../data/views/wallet.ts";
import { TOKEN, walletOf } from "../data/wallet.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import { refuseHaste } from "./haste.ts";
import { numberIn, textOf } from "./input.ts";

const LARGEST_PAGE = 100;

function readHistory({ world, userId, query }: Call): unknown {
  const time = (name: string, fallback: number) => Number(query.get(name) ?? fallback);
  const [from, to] = [time("from", 0), time("to", Number.POSITIVE_INFINITY)];
  const limit = numberIn(query, "limit", 50, Number.MAX_SAFE_INTEGER);
  if (limit > LARGEST_PAGE) throw new Refusal(400, "LIMIT_TOO_LARGE", { data: { max_limit: LARGEST_PAGE } });
  const direction = query.get("direction");
  const found = walletOf(world, userId)
    .ledger.filter((entry) => entry.at >= from && entry.at < to)
    .filter((entry) => !direction || entry.direction === direction)
    .reverse();
  const skip = numberIn(query, "skip", 0, found.length);
  return {
    transactions: found.slice(skip, skip + limit).map(entryView),
    total: found.length,
    fraction_scale: TOKEN,
  };
}

/** What an app takes in a day; some number that stays the same. */
const dailyCost = ({ id }: Installation) => (2000 + (Number.parseInt(id.slice(0, 4), 16) % 18_000)) * TOKEN;

function forecast({ world, userId }: Call): unknown {
  const own = [...world.apps.installations.values()].filter(({ ownerId }) => ownerId === userId);
  const running = own.filter(({ state }) => state.is !== "stopped");
  return {
    total: amountView(running.reduce((sum, app) => sum + dailyCost(app), 0)),
    fraction_scale: TOKEN,
    per_period: 1,
    period_unit: "DAY",
    installations: own.map((app) => ({
      installation: { id: app.id, name: app.name },
      is_stopped: app.state.is === "stopped",
      total: amountView(dailyCost(app)),
    })),
  };
}

function activateCode({ world, userId, body }: Call): unknown {
  const wallet = walletOf(world, userId);
  const typed = textOf(body.code)?.trim().toUpperCase();
  const found = PROMO_CODES.find(({ code }) => code === typed);
  refuseHaste(world, wallet.attempts.promoCode, 5, "PROMO_CODE_RATE_LIMITED");
  if (!found) {
    wallet.attempts.promoCode.push(world.clock.now());
    throw new Refusal(404, "PROMO_CODE_NOT_FOUND");
  }
  const { code, refusal, reward } = found;
  if (refusal) throw new Refusal(400, refusal);
  if (wallet.promoCodes.has(code)) throw new Refusal(400, "PROMO_CODE_ALREADY_ACTIVATED");
  wallet.promoCodes.add(code);
  if ("tokens" in reward) {
    bookEntry(world, userId, {
      direction: "CREDIT",
      amount: reward.tokens * TOKEN,
      part: "bonus",
      about: { credit_kind: "BONUS", promo_code: { code } },
    });
    return { reward_kind: "BONUS", bonus: reward.tokens, subscription: null };
  }
  const term = newTerm(reward.planId, { source: "PROMO_CODE", channel: "BONUS" }, reward.days);
  addTerm(world, userId, term);
  const current = wallet.term?.id === term.id ? wallet.term : null;
  return {
    reward_kind: "SUBSCRIPTION_PLAN",
    bonus: 0,
    subscription: {
      plan: { name: planOf(term.planId).name },
      started: current !== null,
      starts_at: current?.startsAt ?? null,
      ends_at: current?.endsAt ?? null,
    },
  };
}

export const billingRoutes: Route[] = [
  route("GET", "/billing", ({ world, userId }) => walletView(world, userId)),
  route("GET", "/billing/history", readHistory),
  route("GET", "/billing/upcoming", forecast),
  route("POST", "/billing/promo-codes/activate", activateCode),
];
