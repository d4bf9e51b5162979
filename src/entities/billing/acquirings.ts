import type { CurrencyItem } from "./records";

const LABELS: ReadonlyMap<string, string> = new Map([
  ["CLOUD_PAYMENTS", "CloudPayments"],
  ["UZUM", "Uzum"],
  ["PAYME", "Payme"],
]);

/** App stores take money in their own apps only. */
const STORES: readonly string[] = ["APPLE", "GOOGLE"];

export const acquiringLabel = (code: string) => LABELS.get(code) ?? code;

/** A subscription or money of an app store, which is managed there. */
export const isStoreChannel = (code: string) => STORES.includes(code);

const webAcquirings = ({ acquirings }: CurrencyItem) => acquirings.filter((code) => !isStoreChannel(code));

export const payableCurrencies = (items: readonly CurrencyItem[]) =>
  items.filter((item) => webAcquirings(item).length > 0);

export interface AcquiringChoice {
  options: string[];
  /** The buyer has to pick one of them first. */
  needsChoice: boolean;
  /** A code: name it in the order. Undefined: the service knows it. Null: nothing can be ordered yet. */
  acquiring: string | null | undefined;
}

export function resolveAcquiring(item: CurrencyItem | undefined, picked: string | null): AcquiringChoice {
  if (!item) return { options: [], needsChoice: false, acquiring: undefined };
  const options = webAcquirings(item);
  const [only] = options;
  if (only === undefined) return { options, needsChoice: false, acquiring: null };
  if (options.length === 1) {
    return { options, needsChoice: false, acquiring: item.acquirings.length > 1 ? only : undefined };
  }
  const acquiring = options.find((code) => code === picked) ?? null;
  return { options, needsChoice: acquiring === null, acquiring };
}
