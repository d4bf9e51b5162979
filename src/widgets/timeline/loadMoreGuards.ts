import { useEffect, useRef } from "react";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";

const LOAD_MORE_COOLDOWN_MS = 450;
const CASCADE_HOP_LIMIT = 5;

/** Lets one load through until it has ended and things have calmed down; then `onReplay` makes up for a refused one. */
export function useLoadMoreCooldown({
  isLoadingMore,
  onReplay,
}: {
  isLoadingMore: boolean;
  onReplay: () => void;
}): () => boolean {
  const gate = useRef({ isLocked: false, isAskedAgain: false });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const replay = useStableCallback(onReplay);

  const openLater = useStableCallback(() => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      const { isAskedAgain } = gate.current;
      gate.current = { isLocked: false, isAskedAgain: false };
      if (isAskedAgain) replay();
    }, LOAD_MORE_COOLDOWN_MS);
  });
  useEffect(() => {
    if (!isLoadingMore && gate.current.isLocked) openLater();
    return () => clearTimeout(timer.current);
  }, [isLoadingMore, openLater]);

  return useStableCallback(() => {
    if (gate.current.isLocked) {
      gate.current.isAskedAgain = true;
      return false;
    }
    gate.current.isLocked = true;
    // A load that never starts must not close the gate for good.
    openLater();
    return true;
  });
}

interface CascadeInputs {
  threadId: string;
  firstVisibleKey: string | undefined;
  messageCount: number;
  isLoadingMore: boolean;
  canLoadMore: boolean;
  onLoadMore?: () => Promise<unknown>;
}

/** A page whose messages all stay hidden moves nothing that could ask for the next one. This asks, a few times. */
export function useLoadMoreCascadeWatchdog({
  threadId,
  firstVisibleKey,
  messageCount,
  isLoadingMore,
  canLoadMore,
  onLoadMore,
}: CascadeInputs): void {
  const before = useRef<{ firstVisibleKey: string | undefined; messageCount: number }>(null);
  const cascade = useRef({ hops: 0, isCeilingTold: false });

  const judge = useStableCallback(() => {
    if (isLoadingMore) {
      before.current = { firstVisibleKey, messageCount };
      return;
    }
    const start = before.current;
    before.current = null;
    if (!start) return;
    if (start.firstVisibleKey !== firstVisibleKey || messageCount <= start.messageCount) {
      cascade.current = { hops: 0, isCeilingTold: false };
      return;
    }
    if (!canLoadMore || !onLoadMore) return;
    const { hops, isCeilingTold } = cascade.current;
    const crumb = { category: "realtime", data: { threadKey: threadId, totalCount: messageCount } };
    if (hops < CASCADE_HOP_LIMIT) {
      cascade.current.hops = hops + 1;
      const data = { ...crumb.data, hop: hops + 1 };
      telemetry.addBreadcrumb({ ...crumb, level: "info", message: "qloCascade.hop", data });
      onLoadMore().catch(() => {});
    } else if (!isCeilingTold) {
      cascade.current.isCeilingTold = true;
      const data = { ...crumb.data, hops };
      telemetry.addBreadcrumb({ ...crumb, level: "warning", message: "qloCascade.ceiling", data });
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the start and the end of a load count
  useEffect(judge, [isLoadingMore]);
}
