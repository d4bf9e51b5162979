import { HeaderTitleSkeleton } from "@/shared/ui/placeholders/ChatHeaderSkeleton";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";

interface StreamHeaderSkeletonProps {
  isMobile: boolean;
  /** As beside an open chat, where the name has no room. */
  isFolded: boolean;
}

/** As high and wide as what comes in its place. */
export function StreamHeaderSkeleton({ isMobile, isFolded }: StreamHeaderSkeletonProps) {
  if (isMobile) {
    return (
      <div className="flex h-12 items-center gap-2.5 ps-12 pe-2">
        <HeaderTitleSkeleton className="flex-1" />
        <RoundBone />
        <RoundBone />
      </div>
    );
  }
  return (
    <div className="grid h-header shrink-0 grid-cols-[1fr_auto_1fr] items-center gap-2 pe-3">
      <div className="flex gap-1.5">
        <RoundBone />
        {!isFolded && <RoundBone />}
      </div>
      {isFolded ? <span /> : <HeaderTitleSkeleton />}
      <div className="flex justify-end gap-1">
        <RoundBone />
        <Skeleton className="h-9 w-28 rounded-full" />
        <RoundBone />
        <RoundBone />
      </div>
    </div>
  );
}

const RoundBone = () => <Skeleton className="size-9 rounded-full" />;
