import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { listPayments } from "@/entities/billing/api";
import { billingCache } from "@/entities/billing/cache";
import { usePendingPaymentsStore } from "@/entities/billing/pendingPayments";
import type { Payment, PaymentPage } from "@/entities/billing/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { paymentWatchOutcome, WATCHED_PAYMENTS } from "./paymentOutcome";
import { useOnReturn } from "./useOnReturn";

const CHECK_MS = 60_000;

interface WatchedPayment {
  /** Null: nothing is watched. */
  paymentId: string | null;
  createdAt: number | null;
}

/** Finds out how a payment at the bank ends. All watches share one page of the newest payments. */
export function usePaymentWatch({ paymentId, createdAt }: WatchedPayment) {
  const teamId = useActiveWorkspaceId();
  const settled = usePendingPaymentsStore(({ settled }) =>
    paymentId === null ? undefined : settled.get(paymentId),
  );
  const [since] = useState(Date.now);
  const client = useQueryClient();
  const olderKey = billingCache.keys.olderPayment(paymentId);

  const judge = (newest: PaymentPage | undefined, readAt: number) => {
    const page = paymentId === null ? undefined : newest;
    const isPageNew = readAt >= Math.max(since, createdAt ?? 0);
    const older = client.getQueryData<Payment | null>(olderKey);
    const listed = page?.items.find(({ id }) => id === paymentId) ?? older ?? undefined;
    const isNowhere = older === null;
    return {
      listed,
      outcome: paymentWatchOutcome({ page, isPageNew, isNowhere, listed, createdAt, settled }),
      mayBeOlder: isPageNew && listed === undefined && page?.items.length === WATCHED_PAYMENTS,
      /** The service says so, whatever the bank has told. */
      isUnpaid: isPageNew && settled === undefined && listed?.status === "CREATED",
    };
  };

  const { data, dataUpdatedAt, isFetching, refetch } = useQuery({
    queryKey: billingCache.keys.paymentsWatch,
    queryFn: ({ signal }) => listPayments(teamId ?? "", { skip: 0, limit: WATCHED_PAYMENTS }, signal),
    enabled: paymentId !== null && teamId !== null,
    refetchOnMount: "always",
    refetchOnReconnect: "always",
    refetchInterval: ({ state }) =>
      judge(state.data, state.dataUpdatedAt).outcome === "waiting" ? CHECK_MS : false,
  });
  const { mayBeOlder, ...judged } = judge(data, dataUpdatedAt);
  const search = useQuery({
    queryKey: olderKey,
    queryFn: ({ signal }) => findOlderPayment(teamId ?? "", paymentId, signal),
    enabled: mayBeOlder && judged.outcome === "waiting",
  });
  const hasMoneyMoved = judged.outcome === "paid" || judged.outcome === "refunded";
  useEffect(() => {
    if (hasMoneyMoved) billingCache.refetchWallet(client);
  }, [client, hasMoneyMoved]);
  const check = () => {
    void refetch({ cancelRefetch: false });
    if (search.isError) void search.refetch();
  };
  useOnReturn(check, paymentId !== null && judged.outcome === "waiting");
  return { ...judged, isChecking: isFetching || search.isFetching, check };
}

/** Whoever opens the address of an old payment finds it behind the newest ones. */
async function findOlderPayment(
  teamId: string,
  paymentId: string | null,
  signal: AbortSignal,
): Promise<Payment | null> {
  for (let skip = WATCHED_PAYMENTS; ; skip += WATCHED_PAYMENTS) {
    const { items, total } = await listPayments(teamId, { skip, limit: WATCHED_PAYMENTS }, signal);
    const found = items.find(({ id }) => id === paymentId);
    if (found || skip + WATCHED_PAYMENTS >= total) return found ?? null;
  }
}
