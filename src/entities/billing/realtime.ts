import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { BALANCE_CHANGED, SUBSCRIPTION_CHANGED } from "@/shared/lib/addresses/billingEvents";
import { billingUserTopic } from "@/shared/lib/addresses/topics";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { refetchAfterJoin } from "@/shared/lib/query/refetchSoon";
import type { TopicEvent } from "@/shared/lib/realtime/topicEvents";
import { useRejoinResync } from "@/shared/lib/realtime/useRejoinResync";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";
import { billingCache } from "./cache";
import { type FetchSince, refreshHistoryTail } from "./historyTail";
import { parseBalanceFrame } from "./payloads";
import { usePendingPaymentsStore } from "./pendingPayments";

/** What the wallet has heard so far. */
interface HeardBalance {
  latestAt: number;
}

const warn = (message: string, data?: unknown) =>
  telemetry.addBreadcrumb({ category: "realtime", level: "warning", message, data });

/** One event of the viewer's wallet. */
function applyBillingEvent(
  client: QueryClient,
  { event, payload }: Pick<TopicEvent, "event" | "payload">,
  { heard, fetchSince }: { heard: HeardBalance; fetchSince: FetchSince },
): void {
  if (event === SUBSCRIPTION_CHANGED) void billingCache.refetchSubscriptionNow(client);
  if (event !== BALANCE_CHANGED) return;
  const frame = parseBalanceFrame(payload);
  if (!frame) {
    warn("useBillingRealtime: кадр без остатка или масштаба");
    return;
  }
  const { createdAt, parts, payment, total } = frame;
  if (payment) {
    usePendingPaymentsStore.getState().settle(payment.id, payment.outcome);
    billingCache.refetchPaymentsSoon(client);
  }
  // A late event tells of a balance that has changed since.
  if (createdAt !== null && createdAt < heard.latestAt) return;
  heard.latestAt = createdAt ?? heard.latestAt;
  billingCache.setBalance(client, { total, ...(parts && { parts }) });
  if (!parts) billingCache.refetchBalanceSoon(client);
  refreshHistoryTail(client, fetchSince);
  billingCache.refetchSubscriptionSoon(client);
}

/** Keeps the wallet true while apps spend from it and banks pay into it. */
export function useBillingRealtime({
  teamId,
  enabled,
  fetchHistorySince,
}: {
  teamId: string | null;
  enabled: boolean;
  fetchHistorySince: (teamId: string, time: number) => ReturnType<FetchSince>;
}): void {
  const client = useQueryClient();
  const token = useTeamTokenQuery(teamId ?? undefined).data;
  const heard = useRef<HeardBalance>({ latestAt: 0 });
  const { error, joinCount } = useTeamSocketTopic({
    teamId: teamId ?? "",
    token,
    enabled,
    topic: billingUserTopic(),
    onMessage: (event) =>
      applyBillingEvent(client, event, {
        heard: heard.current,
        fetchSince: (time) => fetchHistorySince(teamId ?? "", time),
      }),
  });

  useEffect(() => {
    if (error) warn("useBillingRealtime: ошибка канала billing:user", { reason: error, joinCount });
  }, [error, joinCount]);

  const { balance, historyPrefix, paymentsPrefix, subscriptionPrefix, upcoming } = billingCache.keys;
  useRejoinResync({
    joinCount,
    // Apps spend and banks pay also between the first answers and the join, which comes after the start.
    forceInitialResync: true,
    resync() {
      // Nobody is told that this goes on: it does so at each start.
      for (const key of [balance, historyPrefix, paymentsPrefix, subscriptionPrefix, upcoming]) {
        void refetchAfterJoin(client, key);
      }
    },
  });
}
