/*
 * Draws the parts of a card that are only text: a heading, a tinted note and a row of chips. Icons
 * and tints come as names and are looked up in the shared tables. A tint class merely sets a CSS
 * variable, which the wash, border and text classes on the same element or inside it then read.
 */
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { CARD_ICONS, CARD_TINTS, TINT_WASH } from "./cardLooks";
import type { BlockOf } from "./cardState";

export function CardHeading({ text, icon }: BlockOf<"header">) {
  const Icon = icon && CARD_ICONS[icon];
  return (
    <p className="wrap-anywhere flex items-center gap-2 font-semibold text-message">
      {Icon && <Icon aria-hidden className="size-4 shrink-0" />}
      <span className="min-w-0">{text}</span>
    </p>
  );
}

/**
 * Without a tint a note is still tinted, as "muted". The variable is set on the outer box, so the
 * icon inside inherits it.
 */
export function CardNoteBlock({ text, tint = "muted", icon }: BlockOf<"note">) {
  const Icon = icon && CARD_ICONS[icon];
  return (
    <div
      className={mergeClassNames(
        "wrap-anywhere flex gap-2 rounded-md border-(--tint) border-l-2 px-2.5 py-1.5 text-ui",
        CARD_TINTS[tint],
        TINT_WASH,
      )}
    >
      {Icon && <Icon aria-hidden className="mt-px size-4 shrink-0 text-(--tint)" />}
      <span className="min-w-0">{text}</span>
    </div>
  );
}

/**
 * Unlike a note, a chip without a tint sets no variable and takes plain muted classes instead.
 */
export const CardChips = ({ items }: BlockOf<"chips">) => (
  <div className="flex flex-wrap gap-1.5">
    {items.map(({ text, tint }, index) => (
      <span
        // biome-ignore lint/suspicious/noArrayIndexKey: chips have no ids
        key={index}
        className={mergeClassNames(
          "wrap-anywhere min-w-0 rounded-full px-2.5 py-0.5 text-xs",
          tint
            ? mergeClassNames(CARD_TINTS[tint], TINT_WASH, "text-(--tint)")
            : "bg-muted text-muted-foreground",
        )}
      >
        {text}
      </span>
    ))}
  </div>
);
