/*
 * Draws the header of a chat: round buttons at both sides and an avatar with two lines of title
 * between them. `HeaderTitleSkeleton` can also be used alone. Nothing here carries a loading
 * label, so the surroundings have to announce the loading.
 */
import { mergeClassNames } from "../mergeClassNames";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";

interface HeaderTitleSkeletonProps {
  className?: string;
}

export function HeaderTitleSkeleton({ className }: HeaderTitleSkeletonProps) {
  return (
    <div aria-hidden="true" className={mergeClassNames("flex min-w-0 items-center gap-2 px-2", className)}>
      <Skeleton className="size-7 rounded-full" />
      <div className="min-w-0">
        <SkeletonLine size="base" lineClassName="h-[18.75px]" className="w-28" />
        <SkeletonLine size="2xs" lineClassName="h-[13.75px]" className="w-16" />
      </div>
    </div>
  );
}

interface ChatHeaderSkeletonProps {
  showBackButton?: boolean;
  /** How many buttons stand on the right. */
  trailing?: number;
}

/**
 * The outer grid columns are equal fractions, which keeps the title centred even when the sides
 * hold different numbers of buttons, such as three and one. With a back button the left side has
 * that one only.
 */
export function ChatHeaderSkeleton({ showBackButton = false, trailing = 1 }: ChatHeaderSkeletonProps) {
  return (
    <div
      aria-hidden="true"
      className="grid h-header shrink-0 grid-cols-[1fr_auto_1fr] items-center gap-2 border-border border-b px-3"
    >
      <RoundButtons count={showBackButton ? 1 : 3} />
      <HeaderTitleSkeleton />
      <RoundButtons count={trailing} className="justify-end" />
    </div>
  );
}

/**
 * A count of 0 still renders the wrapper, which keeps its cell in the header's grid.
 */
function RoundButtons({ count, className }: { count: number; className?: string }) {
  return (
    <div className={mergeClassNames("flex gap-2", className)}>
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
        <Skeleton key={index} className="size-9 rounded-full" />
      ))}
    </div>
  );
}
