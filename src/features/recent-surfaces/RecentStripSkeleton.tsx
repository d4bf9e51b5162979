import { History } from "lucide-react";
import { Skeleton } from "@/shared/ui/skeleton/Skeleton";

/** The strip comes after the start, which therefore mustn't wait for these bones as for others. */
export function RecentStripSkeleton() {
  return (
    <div aria-hidden className="mt-1 flex h-12 shrink-0 items-center gap-1.5 px-3">
      <History className="mx-1.5 size-4 text-faint-foreground" />
      {["w-32", "w-24", "w-28"].map((width) => (
        <Skeleton key={width} data-slot="later" className={`h-8 rounded-full ${width}`} />
      ))}
    </div>
  );
}
