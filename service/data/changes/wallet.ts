import { Refusal } from "../../server/route.ts";
import { newId } from "../ids.ts";
import type { Json } from "../records.ts";
import { amountView, balanceView } from "../views/wallet.ts";
import { type LedgerEntry, type Part, TOKEN, totalOf, walletOf, writeEntry } from "../wallet.ts";
import type { World } from "../world.ts";

interface NewEntry {
  direction: LedgerEntry["direction"];
  /** In fractions: `5 * TOKEN` is five tokens. */
  amount: number;
  /** Where a credit goes to ("purchased" when absent), and what a debit takes first. */
  part?: Part;
  comment?: string;
  /** What it was for, in the form that the wire has: credit_kind, resource_kind, installation, app_purchase … */
  about?: Json;
  /** The bank payment that it settles. */
  paymentId?: string;
}

/**
 * The only way in which a balance changes: its parts, the history and what the person's screens are told.
 * A debit that the balance doesn't cover is refused with 402 INSUFFICIENT_FUNDS, and nothing is changed.
 */
export function bookEntry(world: World, userId: string, entry: NewEntry): void {
  const { about = {}, amount, comment = "", direction, part, paymentId } = entry;
  const wallet = walletOf(world, userId);
  const at = world.clock.now();
  if (!writeEntry(wallet, { id: newId(), direction, amount, at, comment, about }, part)) {
    const balance = amountView(totalOf(wallet), "balance");
    const data = { ...balance, fraction_scale: TOKEN, price: Math.ceil(amount / TOKEN) };
    throw new Refusal(402, "INSUFFICIENT_FUNDS", { data });
  }
  const settled = paymentId ? { payment_id: paymentId, direction, credit_kind: about.credit_kind } : {};
  tellBalance(world, userId, { created_at: at, ...settled });
}

export function tellBalance(world: World, userId: string, about: Json): void {
  const wallet = walletOf(world, userId);
  const expiry = { subscription_expires_at: wallet.term?.endsAt ?? null };
  tellBilling(world, userId, "balance_changed", { ...balanceView(wallet), ...expiry, ...about });
}

/** The wallet is the same in every workspace. */
function tellBilling({ spaces }: World, userId: string, event: string, payload: Json): void {
  for (const { publisher } of spaces.workspaces.values()) {
    publisher.tell(userId, "billing:user", event, payload);
  }
}

export const tellSubscription = (world: World, userId: string) =>
  tellBilling(world, userId, "subscription_changed", {});
