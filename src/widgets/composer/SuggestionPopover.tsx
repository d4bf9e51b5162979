import { type ReactNode, type RefObject, useLayoutEffect, useRef } from "react";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { measureCaretPosition } from "./caretPosition";

interface SuggestionPopoverProps {
  field: RefObject<HTMLTextAreaElement | null>;
  /** Where in the text the suggestions belong. */
  caret: number;
  children: ReactNode;
}

/** Floats above the text field, near the caret. */
export function SuggestionPopover({ field, caret, children }: SuggestionPopoverProps) {
  const isMobile = useIsMobileLayout();
  const box = useRef<HTMLDivElement>(null);

  // Placed by hand: another render for every letter would be felt in a long text.
  useLayoutEffect(() => {
    if (!field.current || !box.current) return;
    const { left, width } = placeSuggestions(field.current, caret, isMobile);
    Object.assign(box.current.style, { left: `${left}px`, width: `${width}px` });
  }, [field, caret, isMobile]);

  return (
    <div
      ref={box}
      className="absolute bottom-full z-floating mb-1 origin-bottom-left overflow-hidden rounded-xl border bg-popover text-popover-foreground shadow-popover transition duration-popup ease-out empty:hidden starting:translate-y-1 starting:scale-95 starting:opacity-0 max-md:max-w-[calc(100vw-1rem)]"
    >
      {children}
    </div>
  );
}

const WIDTH = 360;

function placeSuggestions(field: HTMLTextAreaElement, offset: number, isMobile: boolean) {
  const fieldWidth = field.offsetWidth || 320;
  const windowWidth = window.innerWidth || 360;
  const wanted = isMobile ? fieldWidth : Math.min(Math.max(280, fieldWidth), WIDTH);
  const width = Math.min(wanted, Math.max(220, windowWidth - (isMobile ? 16 : 24)));
  const room = Math.max(0, fieldWidth - width);
  const caret = measureCaretPosition(field, offset);
  const left = Math.max(0, caret.left - 18);
  const isLost = isMobile && (caret.approximate || left > room || caret.top < 0);
  return { left: isLost ? 0 : Math.min(left, room), width };
}
