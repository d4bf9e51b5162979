import { Play } from "lucide-react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

/** Says that a video or sound can be played here. */
export function PlayOverlay({ className }: { className?: string }) {
  return (
    <span
      aria-hidden
      className={mergeClassNames(
        "flex size-12 items-center justify-center rounded-full bg-black/55 text-white transition-transform duration-hover group-hover/media:scale-110",
        className,
      )}
    >
      <Play className="ml-0.5 size-5 fill-current" />
    </span>
  );
}
