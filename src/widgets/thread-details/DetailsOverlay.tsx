/*
 * Puts the details into a non-modal dialog that is rendered inside the element it stands in, not
 * at the end of the page. A hidden span finds that element, and the dialog opens once it is known.
 */
import { Dialog } from "@base-ui/react/dialog";
import { type ReactNode, useCallback, useState } from "react";
import { backToWriting } from "@/shared/lib/hotkeys/goOnWriting";
import { LETS_WRITE } from "@/shared/lib/hotkeys/strayTyping";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsHandheld } from "@/shared/lib/platform/useIsHandheld";
import { useCloseOnBack } from "@/shared/lib/routes/useCloseOnBack";
import { isFocusElsewhere } from "@/shared/ui/isFocusElsewhere";
import { useDetailsOverlayDismiss } from "./useDetailsOverlayDismiss";

interface DetailsOverlayProps {
  isOpen: boolean;
  onClose: () => void;
  children: ReactNode;
}

/** Slides over the right side of the conversation that it stands in. */
export default function DetailsOverlay({ isOpen, onClose, children }: DetailsOverlayProps) {
  const { t } = useI18n();
  // Null on the first render, so even a dialog that starts with isOpen true opens one render
  // later.
  const [room, setRoom] = useState<HTMLElement | null>(null);
  // Must stay the same function: React calls a changed ref with null and then with the element
  // again, which would set the state on every render.
  const findRoom = useCallback((mark: HTMLElement | null) => setRoom(mark?.parentElement ?? null), []);
  useDetailsOverlayDismiss(isOpen, room, onClose);
  // The hook stands before isOpen on purpose: the other way round it would be skipped while
  // closed, and the order of hooks would change.
  useCloseOnBack(useIsHandheld() && isOpen, onClose);
  return (
    <>
      <span ref={findRoom} hidden />
      <Dialog.Root
        open={isOpen && room !== null}
        modal={false}
        disablePointerDismissal
        onOpenChange={(open) => !open && onClose()}
      >
        <Dialog.Portal container={room}>
          <Dialog.Popup
            aria-label={t("Детали чата")}
            {...LETS_WRITE}
            // After a click the next letters would be lost on the header's button, and a space would press it.
            finalFocus={(closedBy) =>
              !isFocusElsewhere() && (closedBy === "keyboard" || backToWriting() || true)
            }
            className="absolute inset-y-0 right-0 z-floating w-[364px] max-w-full p-3 outline-none transition-transform duration-panel ease-out data-ending-style:translate-x-full data-starting-style:translate-x-full motion-reduce:transition-none"
          >
            <div className="h-full overflow-hidden rounded-2xl bg-card shadow-popover">{children}</div>
          </Dialog.Popup>
        </Dialog.Portal>
      </Dialog.Root>
    </>
  );
}
