import { type FocusEvent, type PointerEvent, useEffect, useRef, useState } from "react";

const DELAY_MS = 120;

/** One popup for many small things that it tells more about, open while one of them or it is looked at. */
export function useHoverPopup() {
  const [opened, setOpened] = useState<{ key: string; anchor: Element } | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const pointed = useRef<Element>(null);
  useEffect(() => () => clearTimeout(timer.current), []);

  const change = (next: typeof opened) => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setOpened(next), DELAY_MS);
  };
  const close = () => change(null);
  return {
    openKey: opened?.key,
    anchor: opened?.anchor,
    keepOpen: () => clearTimeout(timer.current),
    close,
    closeNow: () => {
      clearTimeout(timer.current);
      setOpened(null);
    },
    triggerProps: (key: string) => ({
      // Not when it enters: a list that moves brings things under a pointer that rests, and nobody looks at them.
      onPointerMove({ currentTarget, pointerType }: PointerEvent) {
        // A finger presses; it cannot look first.
        if (pointerType === "touch" || pointed.current === currentTarget) return;
        pointed.current = currentTarget;
        change({ key, anchor: currentTarget });
      },
      onPointerLeave() {
        pointed.current = null;
        close();
      },
      onFocus({ currentTarget }: FocusEvent) {
        if (currentTarget.matches(":focus-visible")) change({ key, anchor: currentTarget });
      },
      onBlur: close,
    }),
  };
}

export type HoverPopup = ReturnType<typeof useHoverPopup>;
