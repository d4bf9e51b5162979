import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { SegmentBar } from "@/shared/ui/SegmentBar";

/** More of them are drawn as shares. */
const MOST_PILLS = 10;

export function AppSlotsBar({ running, max }: { running: number; max: number }) {
  if (max > MOST_PILLS) {
    return (
      <SegmentBar
        className="h-1.5 w-28"
        segments={[
          { key: "running", weight: Math.min(running, max), tone: "bg-primary" },
          { key: "free", weight: Math.max(0, max - running), tone: "bg-input" },
        ]}
      />
    );
  }
  return (
    <span aria-hidden className="flex gap-1">
      {Array.from({ length: max }, (_, place) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: a place is known by where it is
          key={place}
          className={mergeClassNames("h-1.5 w-2.5 rounded-full", place < running ? "bg-primary" : "bg-input")}
        />
      ))}
    </span>
  );
}
