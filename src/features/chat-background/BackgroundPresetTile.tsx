import type { ReactNode } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface BackgroundPresetTileProps {
  isSelected: boolean;
  caption: string;
  onSelect: () => void;
  /** The thumbnail. */
  children?: ReactNode;
}

export function BackgroundPresetTile({ isSelected, caption, onSelect, children }: BackgroundPresetTileProps) {
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={onSelect}
      className="group/tile min-w-0 text-center outline-none"
    >
      <span
        className={mergeClassNames(
          "relative block h-[104px] overflow-hidden rounded-[14px] bg-background ring-1 ring-border group-focus-visible/tile:focus-ring",
          isSelected && "outline-2 outline-primary outline-offset-2",
        )}
      >
        {children}
      </span>
      <span
        className={mergeClassNames(
          "mt-1.5 block truncate text-2xs",
          isSelected ? "font-medium text-primary" : "text-muted-foreground",
        )}
      >
        {caption}
      </span>
    </button>
  );
}
