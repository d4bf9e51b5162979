import { type ReactNode, type RefObject, useRef, useState } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

export interface CardTriggerProps {
  side?: "top" | "bottom" | "left" | "right";
  align?: "start" | "center" | "end";
  /** The trigger stands around words of a text, and not around a picture. */
  isInText?: boolean;
  className?: string;
  children: ReactNode;
}

/** Where a card opens, and whether it is open. */
export interface CardPlace extends Pick<CardTriggerProps, "side" | "align"> {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  trigger: RefObject<HTMLElement | null>;
  label: string;
}

/** Lists hold hundreds of these, so the card itself isn't built before the first press. */
export function CardTrigger({
  label,
  side = "bottom",
  align = "start",
  isInText = false,
  className,
  children,
  renderCard,
}: CardTriggerProps & { label: string; renderCard: (place: CardPlace) => ReactNode }) {
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState<boolean>();
  /** The press that closes an open card must not open it again. */
  const wasOpen = useRef(false);

  return (
    <>
      <button
        ref={trigger}
        type="button"
        // Hidden words would be copied and quoted with the text.
        aria-label={isInText ? label : undefined}
        aria-haspopup="dialog"
        aria-expanded={isOpen ?? false}
        className={mergeClassNames(
          "relative outline-none focus-visible:focus-ring max-md:after:absolute max-md:after:-inset-1.5",
          isInText
            ? "max-w-full rounded-xs text-start underline-offset-2 *:hover:underline"
            : "shrink-0 rounded-full",
          className,
        )}
        onPointerDown={() => {
          wasOpen.current = isOpen ?? false;
        }}
        onClick={(event) => {
          event.stopPropagation();
          setIsOpen(!wasOpen.current);
          wasOpen.current = false;
        }}
      >
        {isInText ? (
          children
        ) : (
          <>
            {/* An aria-label would contradict the initials that can be seen. */}
            <span className="sr-only">{label}</span>
            <span aria-hidden className="inline-flex">
              {children}
            </span>
          </>
        )}
      </button>
      {isOpen !== undefined && renderCard({ isOpen, onOpenChange: setIsOpen, trigger, side, align, label })}
    </>
  );
}
