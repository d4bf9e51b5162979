import { BellOff } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  ContextMenuItem,
  ContextMenuSub,
  ContextMenuSubContent,
  ContextMenuSubTrigger,
} from "@/shared/ui/ContextMenu";
import { MutePresets, useMuteView } from "./MutePresets";
import { MuteUntilPanel } from "./MuteUntilPanel";

interface MuteSubmenuProps {
  mutedUntil: number | null;
  onMute(mutedUntil: number): void;
  /** Closes the whole menu. */
  onClose(): void;
}

export function MuteSubmenu({ mutedUntil, onMute, onClose }: MuteSubmenuProps) {
  const { t } = useI18n();
  const { isPickingTime, isBack, pickTime, goBack, reset } = useMuteView();
  return (
    <ContextMenuSub
      onOpenChange={(isOpen, details) => {
        if (isOpen) reset();
        // Half a date is lost easily: only Escape and a press outside leave it.
        else if (isPickingTime && isAccident(details)) details.cancel();
      }}
    >
      <ContextMenuSubTrigger>
        <BellOff aria-hidden />
        {t("Без звука")}
      </ContextMenuSubTrigger>
      <ContextMenuSubContent {...(isPickingTime && { role: "dialog", "aria-label": t("Без звука до") })}>
        {isPickingTime ? (
          // biome-ignore lint/a11y/noStaticElementInteractions: keeps the menu's own keys away from the fields
          <div
            onKeyDown={(event) => event.key !== "Escape" && event.stopPropagation()}
            onPointerDown={(event) => event.stopPropagation()}
          >
            <MuteUntilPanel
              mutedUntil={mutedUntil}
              onBack={goBack}
              onSubmit={(time) => {
                onMute(time);
                onClose();
              }}
            />
          </div>
        ) : (
          <MutePresets Row={ContextMenuItem} onMute={onMute} onPickTime={pickTime} isBack={isBack} />
        )}
      </ContextMenuSubContent>
    </ContextMenuSub>
  );
}

/** The pointer went astray, or what had the focus is gone. */
function isAccident({ reason, event }: { reason: string; event: Event }): boolean {
  if (reason === "trigger-hover") return true;
  return reason === "focus-out" && event instanceof FocusEvent && !event.relatedTarget;
}
