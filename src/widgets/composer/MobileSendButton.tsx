import { SendHorizontal } from "lucide-react";
import { type PointerEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ComposerButton } from "./ComposerButton";

const LONG_PRESS_MS = 380;
const LONG_PRESS_SLOP_PX = 8;

interface MobileSendButtonProps {
  onSend: () => void;
  disabled: boolean;
  /** What a long press offers. */
  actions?: ReactNode;
  /** One of the actions goes on: the menu stays until it is over. */
  isBusy?: boolean;
}

/** Can be pressed long also while there is nothing to send. */
export function MobileSendButton({ onSend, disabled, actions, isBusy = false }: MobileSendButtonProps) {
  const { t } = useI18n();
  const [isOpen, setIsOpen] = useState(false);
  const press = useRef<{ x: number; y: number; timer: ReturnType<typeof setTimeout> }>(null);
  const wasLong = useRef(false);
  const hasMenu = Boolean(actions);
  if (isBusy && isOpen) setIsOpen(false);
  const isShown = isOpen || isBusy;

  const cancelPress = () => {
    clearTimeout(press.current?.timer);
    press.current = null;
  };
  useEffect(() => () => clearTimeout(press.current?.timer), []);

  const startPress = ({ clientX: x, clientY: y, pointerType, button }: PointerEvent) => {
    wasLong.current = false;
    if (!hasMenu || (pointerType === "mouse" && button !== 0)) return;
    const timer = setTimeout(() => {
      wasLong.current = true;
      navigator.vibrate?.(10);
      setIsOpen(true);
    }, LONG_PRESS_MS);
    press.current = { x, y, timer };
  };
  const followPress = ({ clientX, clientY }: PointerEvent) => {
    if (!press.current) return;
    const { x, y } = press.current;
    if (Math.hypot(clientX - x, clientY - y) > LONG_PRESS_SLOP_PX) cancelPress();
  };

  return (
    <div className="relative">
      {isShown && (
        <>
          <button
            type="button"
            aria-label={t("Закрыть меню действий")}
            className="fixed inset-0 z-floating bg-scrim"
            onClick={() => setIsOpen(false)}
          />
          {/* biome-ignore lint/a11y/noStaticElementInteractions: whichever of its buttons is pressed, it closes. */}
          {/* biome-ignore lint/a11y/useKeyWithClickEvents: a key on one of its buttons is a click too. */}
          <div
            className="absolute right-0 bottom-full z-floating mb-2 flex flex-col gap-1 rounded-xl border bg-popover p-1.5 shadow-popover"
            onClick={() => setIsOpen(false)}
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
        aria-expanded={hasMenu ? isShown : undefined}
        className="touch-manipulation select-none aria-disabled:opacity-45"
        // The field keeps the focus, or the keyboard would close after every message.
        onMouseDown={(event) => event.preventDefault()}
        onPointerDown={startPress}
        onPointerMove={followPress}
        onPointerUp={cancelPress}
        onPointerCancel={cancelPress}
        onPointerLeave={cancelPress}
        onTouchEnd={(event) => {
          // Else the lifted finger clicks on the backdrop, which closes the menu.
          if (wasLong.current && event.cancelable) event.preventDefault();
          wasLong.current = false;
        }}
        onContextMenu={(event) => hasMenu && event.preventDefault()}
        onClick={() => {
          if (!wasLong.current && !disabled) onSend();
          wasLong.current = false;
        }}
      >
        <SendHorizontal />
      </ComposerButton>
    </div>
  );
}
