/*
 * Works out what a price means to one viewer: whether to show a badge, how much is left to pay,
 * and how the amount reads as text.
 */
import { formatMoney, formatMoneyCompact } from "@/shared/lib/money/formatMoney";
import { makeMoney } from "@/shared/lib/money/money";
import type { PersonId } from "@/shared/lib/wire/ids";
import type { CatalogApp } from "./records";

type Priced = Pick<CatalogApp, "price" | "isPurchased" | "author">;

const isPaidApp = ({ price }: Pick<CatalogApp, "price">) => price > 0;

/** Null for a free app. */
export function appPriceBadge(app: Priced): { kind: "purchased" } | { kind: "paid"; price: number } | null {
  if (!isPaidApp(app)) return null;
  return app.isPurchased ? { kind: "purchased" } : { kind: "paid", price: app.price };
}

/** Null when installing it costs the viewer nothing. */
export function priceToPay(app: Priced, viewerId: PersonId | null): number | null {
  // An author pays nothing for his own app, and an unknown viewer never passes for the author. At
  // a price of 50, the author gets null here and a stranger who hasn't bought the app gets 50.
  const isOwn = viewerId !== null && app.author?.id === viewerId;
  return isPaidApp(app) && !app.isPurchased && !isOwn ? app.price : null;
}

export const formatTokenPrice = (price: number) => formatMoney(makeMoney(price, 0, 1));
export const formatTokenPriceCompact = (price: number) => formatMoneyCompact(makeMoney(price, 0, 1));
