/*
 * Renders the read-only blocks of a card: key and value rows, tables, figures in tiles, steps and
 * people. Each component is a plain function of its block's fields, with no state, no answers and
 * no need for the card or the block's index. Optional parts such as a note, subtitle or delta are
 * left out of the markup when empty.
 */
import { Check } from "lucide-react";
import { trustedPicture } from "@/shared/lib/trustedPicture";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { CARD_TINTS } from "./cardLooks";
import type { BlockOf } from "./cardState";

// None of these lists has ids, and none is sorted anew while it is shown: its places name its lines.

export const CardKeyValues = ({ rows }: BlockOf<"kv">) => (
  <dl className="space-y-1 text-ui">
    {rows.map(({ key, value }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: see above
      <div key={index} className="flex justify-between gap-3">
        <dt className="max-w-1/2 shrink-0 wrap-anywhere text-muted-foreground">{key}</dt>
        <dd className="wrap-anywhere min-w-0 text-right">{value}</dd>
      </div>
    ))}
  </dl>
);

/**
 * Alignment is set once on the table: cells stand right, which suits numbers, and the first cell
 * of each row stands left as its name. Rows are drawn as they come, without matching their length
 * to `cols`. A table wider than the card scrolls inside its own box.
 */
export const CardTable = ({ cols, rows }: BlockOf<"table">) => (
  <div className="overflow-x-auto">
    <table className="w-full text-ui [&_:is(td,th)]:px-2 [&_:is(td,th)]:py-1 [&_:is(td,th)]:text-right [&_:is(td,th):first-child]:text-left">
      <thead className="text-muted-foreground text-tiny uppercase">
        <tr>
          {cols.map((title, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: see above
            <th key={index} className="font-medium">
              {title}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row, rowIndex) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: see above
          <tr key={rowIndex} className="odd:bg-muted/60">
            {row.map((cell, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: see above
              <td key={index}>{cell}</td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  </div>
);

/** By their number, 1 to 4. On a phone four in a row would be torn into single digits. */
const STATS_COLUMNS = ["", "grid-cols-2", "grid-cols-3", "grid-cols-2 @xs:grid-cols-4"];

export const CardStats = ({ items }: BlockOf<"stats">) => (
  <div className="@container">
    <div className={mergeClassNames("grid gap-2", STATS_COLUMNS[items.length - 1])}>
      {items.map(({ value, label, delta, tint }, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: see above
          key={index}
          className={mergeClassNames(
            "wrap-anywhere rounded-lg bg-muted/60 px-2.5 py-2",
            tint && CARD_TINTS[tint],
          )}
        >
          <p className={mergeClassNames("font-semibold text-lg tabular-nums", tint && "text-(--tint)")}>
            {value}
          </p>
          {label && <p className="text-muted-foreground text-xs">{label}</p>}
          {delta && (
            <p className={mergeClassNames("text-xs", tint ? "text-(--tint)" : "text-muted-foreground")}>
              {delta}
            </p>
          )}
        </div>
      ))}
    </div>
  </div>
);

/**
 * Keyed by the step's `state`. The ring around the current mark is a shadow, which takes no room,
 * so the marks keep one size and stay in line.
 */
const STEP_MARKS = {
  done: "bg-primary text-primary-foreground",
  current: "bg-primary shadow-[0_0_0_4px_color-mix(in_srgb,var(--primary)_20%,transparent)]",
  todo: "border-2 border-input",
};

/**
 * The connecting line is 1px wide at 7.5px from the left, so its middle is at 8px, the centre of
 * the 16px mark. It starts below the mark and runs through the item's bottom padding to the next
 * one, which is why that spacing is padding on the item and not a gap in the list. The last step
 * has neither line nor padding.
 */
export const CardSteps = ({ items }: BlockOf<"steps">) => (
  <ol>
    {items.map(({ title, subtitle, state }, index) => (
      <li
        // biome-ignore lint/suspicious/noArrayIndexKey: see above
        key={index}
        aria-current={state === "current" ? "step" : undefined}
        className="group relative flex gap-2.5 pb-2.5 text-ui last:pb-0"
      >
        <span className="absolute top-5 bottom-0 left-[7.5px] w-px bg-border group-last:hidden" />
        <span
          className={mergeClassNames(
            "mt-px flex size-4 shrink-0 items-center justify-center rounded-full",
            STEP_MARKS[state],
          )}
        >
          {state === "done" && <Check aria-hidden className="size-3 [stroke-width:3]" />}
        </span>
        <span className="wrap-anywhere min-w-0">
          <span className={mergeClassNames("block", state === "done" && "text-muted-foreground")}>
            {title}
          </span>
          {subtitle && <span className="block text-muted-foreground text-xs">{subtitle}</span>}
        </span>
      </li>
    ))}
  </ol>
);

/**
 * The picture's address passes through `trustedPicture` before the avatar may load it; the name
 * goes along to Avatar and is also written beside it.
 */
export const CardPeople = ({ items }: BlockOf<"people">) => (
  <ul className="space-y-1.5">
    {items.map(({ name, avatar, note }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: see above
      <li key={index} className="flex items-center gap-2 text-ui">
        <Avatar size="sm" name={name} src={trustedPicture(avatar)} />
        <span className="min-w-0 flex-1 truncate">{name}</span>
        {note && <span className="max-w-1/2 truncate text-muted-foreground text-xs">{note}</span>}
      </li>
    ))}
  </ul>
);
