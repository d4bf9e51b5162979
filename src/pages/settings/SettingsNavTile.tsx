import type { ReactNode } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { OpenRowMark } from "./OpenRowMark";

interface SettingsNavTileProps {
  label: string;
  icon: ReactNode;
  active?: boolean;
  onOpen(): void;
  children: ReactNode;
}

/** A section that tells more than a line, and may have buttons of its own. */
export function SettingsNavTile({ label, icon, active = false, onOpen, children }: SettingsNavTileProps) {
  return (
    <div className="relative isolate my-1 shrink-0">
      {active && <OpenRowMark />}
      <button
        type="button"
        aria-label={label}
        aria-current={active ? "page" : undefined}
        onClick={onOpen}
        className={mergeClassNames(
          "absolute inset-0 rounded-xl outline-none transition-colors duration-hover focus-visible:focus-field",
          !active && "hover:bg-accent active:bg-accent-strong",
        )}
      />
      {/* Clicks fall through to the button, save those on other buttons. */}
      <div className="pointer-events-none relative flex gap-3 px-3 py-2.5 text-muted-foreground text-xs [&_button]:pointer-events-auto">
        {icon}
        <div className="min-w-0 flex-1">{children}</div>
      </div>
    </div>
  );
}
