/*
 * Reads the month, type and app from the query string and returns them with functions that change
 * them. Writes share one helper, in which null removes a parameter.
 */
import { useState } from "react";
import { useSearchParams } from "react-router";
import type { HistoryEntryKind } from "@/entities/wallet-history/ledger";
import { monthOf, readMonth, shiftMonth, writeMonth } from "@/entities/wallet-history/months";

export type HistoryType = HistoryEntryKind | "all";
/**
 * The values accepted from the address; `?type=foo` falls back to "all".
 */
const TYPES: readonly HistoryType[] = ["all", "spend", "credit", "other"];

/** What of the history is shown. It stands in the address, except where it is what everybody sees first. */
export function useHistoryUrlState() {
  // Fixed at the first render, so the reference month does not shift while the component stays
  // mounted.
  const [current] = useState(() => monthOf(Date.now()));
  const [params, setParams] = useSearchParams();
  const shown = readMonth(params.get("month"), current);

  // Starts from a copy of the known parameters, so those not named in `values` survive.
  const change = (values: Record<string, string | null>) =>
    setParams(
      (known) => {
        const next = new URLSearchParams(known);
        for (const [name, value] of Object.entries(values)) {
          if (value === null) next.delete(name);
          else next.set(name, value);
        }
        return next;
      },
      { replace: true },
    );

  return {
    ...shown,
    type: TYPES.find((type) => type === params.get("type")) ?? "all",
    app: params.get("app") || null,
    isCurrentMonth: writeMonth(shown, current) === null,
    // `writeMonth` gives null for the current month, which takes it out of the address.
    shiftMonth: (by: number) => change({ month: writeMonth(shiftMonth(shown, by), current) }),
    setType: (type: HistoryType) => change({ type: type === "all" ? null : type }),
    setApp: (app: string | null) => change({ app }),
    reset: () => change({ type: null, app: null }),
  };
}
