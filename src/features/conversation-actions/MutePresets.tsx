import { CalendarClock, Clock } from "lucide-react";
import { type ComponentType, type ReactNode, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ContextMenuSeparator } from "@/shared/ui/ContextMenu";
import { MUTE_PRESETS } from "./mute";

interface PresetRowProps {
  onClick(): void;
  /** A menu stays open then. */
  closeOnClick?: boolean;
  ref?: (row: HTMLElement | null) => void;
  children: ReactNode;
}

interface MutePresetsProps {
  /** A row of the menu or popover that they stand in. */
  Row: ComponentType<PresetRowProps>;
  onMute(mutedUntil: number): void;
  onPickTime(): void;
  /** One has just come back from picking a time. */
  isBack: boolean;
}

export function MutePresets({ Row, onMute, onPickTime, isBack }: MutePresetsProps) {
  const { t } = useI18n();
  return (
    <>
      {MUTE_PRESETS.map(({ label, durationMs }) => (
        <Row key={label} onClick={() => onMute(Date.now() + durationMs)}>
          <Clock aria-hidden />
          {t(label)}
        </Row>
      ))}
      <ContextMenuSeparator />
      <Row closeOnClick={false} onClick={onPickTime} ref={isBack ? focusQuietly : undefined}>
        <CalendarClock aria-hidden />
        {t("Выбрать время…")}
      </Row>
    </>
  );
}

/** As a ref: what has just appeared takes the keyboard, and nothing scrolls. */
export const focusQuietly = (element: HTMLElement | null) => element?.focus({ preventScroll: true });

/** Which of the two views is shown. Every opening begins with the presets. */
export function useMuteView() {
  const [view, setView] = useState<"presets" | "time" | "back">("presets");
  return {
    isPickingTime: view === "time",
    isBack: view === "back",
    pickTime: () => setView("time"),
    goBack: () => setView("back"),
    reset: () => setView("presets"),
  };
}
