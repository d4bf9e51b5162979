/*
 * Draws the blocks where a tap is itself the answer: lists, polls and star ratings. List and poll
 * rows share one item component that turns into a button only when it has an id and the card
 * accepts answers; the rating makes the same decision for its whole row of stars. Each answer
 * names its kind, block index and id, and the card's `choice` is compared by those same three to
 * mark what was picked. Nothing is stored here: the marks follow from the block and the card state
 * on each render.
 */
import { Check, Star } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { CARD_ICONS, OWN_GESTURES } from "./cardLooks";
import type { CardBlockProps, CardState } from "./cardState";

/**
 * `kind` ends up in the answer and must equal the one given to `isChosen`, or the chosen row would
 * not be marked.
 */
interface ItemProps {
  kind: "list" | "poll";
  /** Without one nobody can choose it. */
  id: string | undefined;
  index: number;
  card: CardState;
  isSelected: boolean;
  className: string;
  children: ReactNode;
}

/** A button where an answer can be given, else a plain row. */
function Item({ kind, id, index, card, isSelected, className, children }: ItemProps) {
  // A missing `answer` and a lock differ: the first gives a plain row, the second keeps the button
  // but disables it, so the layout stays while an answer is under way.
  const { answer, isLocked } = card;
  const look = mergeClassNames("flex w-full min-w-0 items-center gap-2 text-left text-ui", className);
  if (!id || !answer) return <div className={look}>{children}</div>;
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      disabled={isLocked}
      className={mergeClassNames(
        look,
        "outline-none transition-colors duration-hover enabled:cursor-pointer focus-visible:focus-ring max-md:min-h-touch",
      )}
      onClick={() => answer({ kind, blockIndex: index, id })}
      {...OWN_GESTURES}
    >
      {children}
    </button>
  );
}

/**
 * The block index is compared too, because two blocks of one card may use the same item id. Rows
 * without an id are ruled out first and can't match a choice.
 */
const isChosen = (
  { choice }: CardState,
  kind: ItemProps["kind"],
  blockIndex: number,
  id: string | undefined,
): boolean =>
  id !== undefined && choice?.kind === kind && choice.blockIndex === blockIndex && choice.id === id;

export function CardList({ block: { items }, index, card }: CardBlockProps<"list">) {
  return (
    <div className="-mx-1.5">
      {items.map(({ id, title, subtitle, trailing, icon, selected }, at) => {
        // Either the app has marked the row or the card's current choice points to it.
        const isSelected = selected || isChosen(card, "list", index, id);
        const Icon = icon && CARD_ICONS[icon];
        return (
          <Item
            // biome-ignore lint/suspicious/noArrayIndexKey: not every item has an id
            key={at}
            kind="list"
            id={id}
            index={index}
            card={card}
            isSelected={isSelected}
            className={mergeClassNames(
              "rounded-md px-1.5 py-1.5 enabled:hover:bg-accent",
              isSelected && "bg-primary/12 enabled:hover:bg-primary/16",
            )}
          >
            {Icon && <Icon aria-hidden className="size-4 shrink-0 text-muted-foreground" />}
            <span className="min-w-0 flex-1">
              <span className="block truncate">{title}</span>
              {subtitle && <span className="block truncate text-muted-foreground text-xs">{subtitle}</span>}
            </span>
            {trailing && (
              <span className="max-w-1/2 shrink-0 truncate text-muted-foreground">{trailing}</span>
            )}
            {isSelected && <Check aria-hidden className="size-4 shrink-0 text-primary" />}
          </Item>
        );
      })}
    </div>
  );
}

/**
 * `value` is a share of 1 and becomes the width of the fill: 0.375 gives 37.5, rounded to 38%. The
 * fill is positioned absolutely, so the check, title and note are `relative` to be painted above
 * it.
 */
export function CardPoll({ block: { items }, index, card }: CardBlockProps<"poll">) {
  return (
    <div className="space-y-1">
      {items.map(({ id, title, value, note, selected }, at) => {
        const isSelected = selected || isChosen(card, "poll", index, id);
        return (
          <Item
            // biome-ignore lint/suspicious/noArrayIndexKey: not every item has an id
            key={at}
            kind="poll"
            id={id}
            index={index}
            card={card}
            isSelected={isSelected}
            className="relative min-h-9 overflow-hidden rounded-md bg-muted px-3 py-1.5 enabled:hover:bg-accent"
          >
            <span
              data-testid="qlo-poll-fill"
              className={mergeClassNames(
                "absolute inset-y-0 left-0 transition-[width] duration-500 motion-reduce:transition-none",
                isSelected ? "bg-primary/30" : "bg-primary/14",
              )}
              style={{ width: `${Math.round(value * 100)}%` }}
            />
            {isSelected && <Check aria-hidden className="relative size-4 shrink-0 text-primary" />}
            <span className="wrap-anywhere relative min-w-0 flex-1 font-medium">{title}</span>
            {note && <span className="relative max-w-1/2 shrink-0 truncate text-xs">{note}</span>}
          </Item>
        );
      })}
    </div>
  );
}

/**
 * An answer carries the star twice: as a number in the choice, and as a string under the block's
 * id among the field values. `base` records the app's value at the moment of the tap.
 */
export function CardRatingBlock({ block: { id, value, max }, index, card }: CardBlockProps<"rating">) {
  const { t } = useI18n();
  const { choice, answer, isLocked } = card;
  // Say the app's value is 3 and the choice holds value 5 with base 3: five stars are shown. Once
  // the app sends 4, base and value differ, and its 4 is shown.
  const isOwn = choice?.kind === "rating" && choice.blockIndex === index && choice.id === id;
  // What the app has made of it since counts more.
  const shown = (isOwn && choice.base === value && choice.value) || value;
  const label = t("Оценка {{value}} из {{max}}", { value: shown, max });
  // Runs from 1 to `max`. A star is filled when its number is at most `shown`, so 3.5 fills three.
  const stars = Array.from({ length: max }, (_, before) => before + 1);
  // With nothing to press, the stars become a single image whose label reads the value out.
  if (!id || !answer) {
    return (
      <div role="img" aria-label={label} className="flex flex-wrap gap-1">
        {stars.map((star) => (
          <RatingStar key={star} isFilled={star <= shown} />
        ))}
      </div>
    );
  }
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a line
    <div role="group" aria-label={label} className="-mx-0.5 flex flex-wrap max-md:-mx-1.5" {...OWN_GESTURES}>
      {stars.map((star) => (
        <button
          key={star}
          type="button"
          aria-label={t("Оценить на {{value}}", { value: star })}
          disabled={isLocked}
          className="rounded-xs p-0.5 outline-none focus-visible:focus-ring enabled:cursor-pointer max-md:px-1.5 max-md:py-3"
          onClick={() =>
            answer(
              { kind: "rating", blockIndex: index, id, value: star, base: value },
              { [id]: String(star) },
            )
          }
        >
          <RatingStar isFilled={star <= shown} />
        </button>
      ))}
    </div>
  );
}

/**
 * Hidden from screen readers, since the label of the surrounding image or button already says the
 * number.
 */
const RatingStar = ({ isFilled }: { isFilled: boolean }) => (
  <Star
    aria-hidden
    className={mergeClassNames(
      "size-5",
      isFilled ? "fill-warning text-warning" : "text-muted-foreground opacity-40",
    )}
  />
);
