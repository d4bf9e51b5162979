import { type ReactNode, useRef, useState } from "react";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const CardPopover = lazyAfterStart(() => import("./CardPopover"));

export interface CardTriggerProps {
  side?: "top" | "bottom" | "left" | "right";
  align?: "start" | "center" | "end";
  className?: string;
  children: ReactNode;
}

/** Lists hold hundreds of these, so the card itself isn't built before the first press. */
export function CardTrigger({
  label,
  side = "bottom",
  align = "start",
  className,
  children,
  renderCard,
}: CardTriggerProps & { label: string; renderCard: (close: () => void) => ReactNode }) {
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState<boolean>();
  /** The press that closes an open card must not open it again. */
  const wasOpen = useRef(false);

  return (
    <>
      <button
        ref={trigger}
        type="button"
        aria-haspopup="dialog"
        aria-expanded={isOpen ?? false}
        className={mergeClassNames(
          "relative shrink-0 rounded-full outline-none focus-visible:focus-ring max-md:after:absolute max-md:after:-inset-1.5",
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
        {/* No aria-label, which would contradict the initials that can be seen. */}
        <span className="sr-only">{label}</span>
        <span aria-hidden className="inline-flex">
          {children}
        </span>
      </button>
      {isOpen !== undefined && (
        <CardPopover
          isOpen={isOpen}
          onOpenChange={setIsOpen}
          trigger={trigger}
          side={side}
          align={align}
          label={label}
        >
          {renderCard(() => setIsOpen(false))}
        </CardPopover>
      )}
    </>
  );
}
