/*
 * Supplies the parts of an editable list: the frame, its rows, and the buttons to add, remove and
 * drag. They hold no state and pass their remaining props on, so the caller brings the handlers
 * and the drag logic. In each of them `className` is merged after the part's own classes, so that
 * a caller can adjust the look.
 */
import { GripVertical, Plus, Trash2 } from "lucide-react";
import type { ComponentProps } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "../Button";
import { mergeClassNames } from "../mergeClassNames";

/** Rows that can be added, removed and dragged. */
export function SettingsList({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      {...rest}
      className={mergeClassNames("flex flex-col divide-y overflow-hidden rounded-xl border", className)}
    />
  );
}

/**
 * The name `group/row` is what the remove button listens to; without it the button would not light
 * up when the row is hovered.
 */
export function SettingsListRow({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      {...rest}
      className={mergeClassNames(
        "group/row flex min-h-11 items-center gap-2 px-2 transition-colors duration-hover hover:bg-accent",
        className,
      )}
    />
  );
}

export function SettingsListAddButton({ className, children, ...rest }: ComponentProps<"button">) {
  return (
    <Button
      variant="ghost"
      {...rest}
      className={mergeClassNames(
        "h-10 w-full rounded-xl border border-input border-dashed text-muted-foreground disabled:opacity-50 max-md:h-touch",
        className,
      )}
    >
      <Plus />
      {children}
    </Button>
  );
}

type LabelledButtonProps = ComponentProps<"button"> & { label: string };

/**
 * With a fine pointer on wide screens the button stays dim until its row is hovered or it gets
 * keyboard focus. Disabled, it still takes pointer events, since the "not allowed" cursor would
 * not show without them.
 */
export function SettingsListRemoveButton({ label, className, ...rest }: LabelledButtonProps) {
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={label}
      {...rest}
      className={mergeClassNames(
        "text-muted-foreground hover:text-destructive disabled:pointer-events-auto disabled:cursor-not-allowed disabled:opacity-30 max-md:size-touch md:pointer-fine:opacity-40 md:group-hover/row:opacity-100 md:focus-visible:opacity-100",
        className,
      )}
    >
      <Trash2 />
    </Button>
  );
}

/**
 * `touch-none` keeps the browser from taking a drag by finger for scrolling. Props for dragging
 * arrive through `rest`, and an `aria-label` among them replaces the one set here.
 */
export function SettingsListDragHandle({ label, className, ...rest }: Partial<LabelledButtonProps>) {
  const { t } = useI18n();
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={label ?? t("Перетащить")}
      {...rest}
      className={mergeClassNames(
        "cursor-grab touch-none text-muted-foreground active:cursor-grabbing max-md:size-touch",
        className,
      )}
    >
      <GripVertical />
    </Button>
  );
}
