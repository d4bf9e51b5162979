/*
 * Composes whole chat panes from a header, a list and a composer, stacked in a column that fills
 * its place. The list takes the free height between the other two. `ThreadPaneSkeleton` swaps
 * messages and composer for a list of dialogs when no dialog is open.
 */
import type { ReactNode } from "react";
import { mergeClassNames } from "../mergeClassNames";
import { Skeleton } from "../skeleton/Skeleton";
import { BridgeDialogsSkeleton } from "./BridgeDialogsSkeleton";
import { ChatHeaderSkeleton } from "./ChatHeaderSkeleton";
import { MessageListSkeleton } from "./MessageListSkeleton";

const PANE_CLASS = "flex h-full min-w-0 flex-1 flex-col bg-background";

interface ChatPaneSkeletonProps {
  showBackButton?: boolean;
  /**
   * Replaces the default header, and `showBackButton` then has no effect. Only null and undefined
   * fall back to the default, so `false` leaves the pane without a header.
   */
  header?: ReactNode;
}

export function ChatPaneSkeleton({ showBackButton = false, header }: ChatPaneSkeletonProps) {
  return (
    <div className={PANE_CLASS}>
      {header ?? <ChatHeaderSkeleton showBackButton={showBackButton} />}
      <MessageListSkeleton />
      <ComposerSkeleton />
    </div>
  );
}

/** A stream's chat, whose header has more buttons. */
export function ThreadDrawerSkeleton({ showBackButton = false }: { showBackButton?: boolean }) {
  // Two trailing buttons instead of the default one; the rest matches `ChatPaneSkeleton` without a
  // custom header.
  return (
    <div data-testid="thread-drawer-skeleton" className={PANE_CLASS}>
      <ChatHeaderSkeleton showBackButton={showBackButton} trailing={2} />
      <MessageListSkeleton />
      <ComposerSkeleton />
    </div>
  );
}

interface ThreadPaneSkeletonProps {
  /** A dialog of the bridge is open; else its list of dialogs is. */
  isDialog: boolean;
  /** The bridge's own header, which carries the window's buttons already. */
  header?: ReactNode;
}

/**
 * The list of dialogs brings no scrolling or height of its own, so its wrapper takes the free
 * space and cuts off what exceeds it of the eight rows.
 */
export function ThreadPaneSkeleton({ isDialog, header }: ThreadPaneSkeletonProps) {
  return (
    <div className={PANE_CLASS}>
      {header ?? <ChatHeaderSkeleton />}
      {isDialog ? (
        <>
          <MessageListSkeleton />
          <ComposerSkeleton sendClassName="size-10" />
        </>
      ) : (
        <div className="min-h-0 flex-1 overflow-hidden">
          <BridgeDialogsSkeleton rows={8} />
        </div>
      )}
    </div>
  );
}

/**
 * `sendClassName` sizes the last circle only; the dialog's composer passes `size-10` to make it
 * larger than the first.
 */
function ComposerSkeleton({ sendClassName = "size-9" }: { sendClassName?: string }) {
  return (
    <div aria-hidden="true" className="flex shrink-0 items-end gap-1.5 px-2 py-2 md:mx-3 md:mb-3 md:px-3">
      <Skeleton className="size-9 rounded-full" />
      <Skeleton className="h-10 min-w-0 flex-1 rounded-[20px]" />
      <Skeleton className={mergeClassNames("rounded-full", sendClassName)} />
    </div>
  );
}
