import type { HotkeyCombo } from "@/shared/lib/hotkeys/hotkeys";
import { hotkeyLabelParts } from "@/shared/lib/hotkeys/keyLabels";
import { getHotkeyPlatform } from "@/shared/lib/platform/operatingSystem";

/** The keys of a shortcut. */
export const KeyCaps = ({ combo }: { combo: HotkeyCombo }) => (
  <span className="flex gap-1">
    {hotkeyLabelParts(combo, getHotkeyPlatform()).map((part) => (
      <kbd
        key={part}
        className="flex h-6 min-w-6 items-center justify-center rounded-sm border bg-card px-1.5 font-sans text-muted-foreground text-xs shadow-xs"
      >
        {part}
      </kbd>
    ))}
  </span>
);
