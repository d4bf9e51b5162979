/*
 * Provides the button row and the round icon holder that the settings navigation is built from.
 * The row takes its content as slots and has no state: what is open, busy or locked comes from the
 * caller.
 */
import type { ReactNode } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { OpenRowMark } from "./OpenRowMark";

interface SettingsNavRowProps {
  title: ReactNode;
  /**
   * Its presence also changes the title: with a subtitle the title is cut to one line, without one
   * it may wrap to two.
   */
  sub?: ReactNode;
  leading: ReactNode;
  /**
   * Rendered inside the row's button, so it should be an indicator or a spacer and not a control
   * of its own.
   */
  trailing?: ReactNode;
  active?: boolean;
  size?: "default" | "compact";
  disabled?: boolean;
  onClick: () => void;
}

export function SettingsNavRow({
  title,
  sub,
  leading,
  trailing,
  active = false,
  size = "default",
  disabled = false,
  onClick,
}: SettingsNavRowProps) {
  // The isolate class gives the row its own stacking context, which confines the layering of the
  // open mark to it. Hover colours are dropped on the open row, where that mark is the background.
  return (
    <button
      type="button"
      aria-current={active ? "page" : undefined}
      disabled={disabled}
      onClick={onClick}
      className={mergeClassNames(
        "relative isolate flex w-full shrink-0 min-w-0 items-center gap-3 rounded-xl px-3 text-start outline-none transition-colors duration-hover focus-visible:focus-field disabled:opacity-45",
        size === "default" ? "min-h-14 py-2" : "min-h-11 py-1",
        !active && "hover:bg-accent active:bg-accent-strong",
      )}
    >
      {active && <OpenRowMark />}
      {leading}
      <span className="min-w-0 flex-1">
        <span
          className={mergeClassNames(
            "font-medium",
            sub ? "block truncate" : "wrap-anywhere line-clamp-2",
            size === "default" ? "text-sm" : "text-ui",
            active && "text-primary",
          )}
        >
          {title}
        </span>
        {sub && <span className="block truncate text-muted-foreground text-xs">{sub}</span>}
      </span>
      {trailing}
    </button>
  );
}

/**
 * Hidden from assistive technology, since the title beside it or the label of the tile carries the
 * meaning.
 */
export function SettingsNavIcon({ small = false, children }: { small?: boolean; children: ReactNode }) {
  return (
    <span
      aria-hidden
      className={mergeClassNames(
        "flex shrink-0 items-center justify-center rounded-full bg-accent text-muted-foreground",
        small ? "size-7 [&_svg]:size-3.5" : "size-10 [&_svg]:size-4.5",
      )}
    >
      {children}
    </span>
  );
}
