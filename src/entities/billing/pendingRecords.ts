import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asRecord, parseList } from "@/shared/lib/wire/fields";

type Pending<Item> = Readonly<Record<string, Item>>;

/** Keeps what was sent to the bank, for as long as it may still be paid. */
export function pendingRecords<Item extends { createdAt: number }>({
  storageKey,
  lifetimeMs,
  parse,
  keyOf,
}: {
  storageKey: string;
  lifetimeMs: number;
  parse: (stored: unknown) => Item | null;
  keyOf: (item: Item) => string;
}) {
  /** `known` counts where the browser keeps nothing. */
  const read = (known: Pending<Item> = {}): Pending<Item> => {
    const stored = asRecord(asRecord(readLocalJson(storageKey))?.state);
    if (!stored) return known;
    const oldest = Date.now() - lifetimeMs;
    const items = parseList(Object.values(asRecord(stored.pending) ?? {}), parse);
    return Object.fromEntries(
      items.filter(({ createdAt }) => createdAt >= oldest).map((item) => [keyOf(item), item]),
    );
  };
  return {
    read,
    /** Begins with what is stored: another tab may have sent somebody to the bank since this one has read it. */
    change(known: Pending<Item>, apply: (latest: Pending<Item>) => Pending<Item>): Pending<Item> {
      const pending = apply(read(known));
      writeLocalJson(storageKey, { state: { pending }, version: 0 });
      return pending;
    },
  };
}
