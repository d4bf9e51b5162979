import type { LucideIcon } from "lucide-react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

/** Stands where people have their picture. */
export function SuggestionTile({ icon: Icon, className }: { icon: LucideIcon; className?: string }) {
  return (
    <span
      aria-hidden
      className={mergeClassNames(
        "flex size-7 shrink-0 items-center justify-center rounded-md bg-primary-soft text-primary",
        className,
      )}
    >
      <Icon className="size-4" />
    </span>
  );
}
