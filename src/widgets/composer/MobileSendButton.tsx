import { SendHorizontal } from "lucide-react";
import type { ReactNode } from "react";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useLongPress } from "@/shared/lib/gestures/useLongPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useCloseOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { ComposerButton } from "./ComposerButton";

const LONG_PRESS = { threshold: 380, maxDriftPx: 8, vibrationMs: 10 };

interface MobileSendButtonProps {
  onSend: () => void;
  disabled: boolean;
  /** What a long press offers. */
  actions?: ReactNode;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
}

/** Can be pressed long also while there is nothing to send. */
export function MobileSendButton({ onSend, disabled, actions, isOpen, onOpenChange }: MobileSendButtonProps) {
  const { t } = useI18n();
  const hasMenu = Boolean(actions);
  useCloseOnBack(isOpen, () => onOpenChange(false));
  const longPress = useLongPress({ ...LONG_PRESS, onLongPress: () => onOpenChange(true) });

  return (
    <div className="relative">
      {isOpen && (
        <>
          <button
            type="button"
            aria-label={t("Закрыть меню действий")}
            className="fixed inset-0 z-floating bg-scrim"
            onClick={() => onOpenChange(false)}
          />
          {/* biome-ignore lint/a11y/noStaticElementInteractions: whichever of its buttons is pressed, it closes. */}
          {/* biome-ignore lint/a11y/useKeyWithClickEvents: a key on one of its buttons is a click too. */}
          <div
            className="absolute right-0 bottom-full z-floating mb-2 flex w-max max-w-[calc(100vw-1rem)] flex-col gap-1 rounded-xl border bg-popover p-1.5 shadow-popover"
            onClick={() => onOpenChange(false)}
          >
            {actions}
          </div>
        </>
      )}
      <ComposerButton
        isFilled
        tooltip={t("Отправить сообщение")}
        aria-disabled={disabled}
        aria-haspopup={hasMenu ? "true" : undefined}
        aria-expanded={hasMenu ? isOpen : undefined}
        className="touch-manipulation select-none aria-disabled:opacity-45"
        // The field keeps the focus, or the keyboard would close after every message.
        onMouseDown={(event) => event.preventDefault()}
        {...longPress}
        onPointerDown={(event) => hasMenu && event.button === 0 && longPress.onPointerDown(event)}
        onPointerLeave={longPress.onPointerCancel}
        onContextMenu={(event) => hasMenu && event.preventDefault()}
        onClick={(event) => {
          if (isOpen || disabled) return;
          onSend();
          ignoreSecondPress(event);
        }}
      >
        <SendHorizontal />
      </ComposerButton>
    </div>
  );
}
