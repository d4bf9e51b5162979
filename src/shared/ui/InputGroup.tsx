import type { ComponentProps } from "react";
import { Input } from "./Input";
import { mergeClassNames } from "./mergeClassNames";
import { Textarea } from "./Textarea";

/** One bordered row around a field and what belongs to it: an icon, a unit, a button. */
export function InputGroup({ className, ...rest }: ComponentProps<"div">) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would group fields; this is one field with its parts
    <div
      role="group"
      data-slot="input-group"
      {...rest}
      className={mergeClassNames(
        "flex h-control w-full min-w-0 items-center rounded-lg border border-input bg-card shadow-xs transition-colors duration-hover",
        "has-[[data-slot=input-group-control]:focus-visible]:focus-field has-[[data-slot][aria-invalid=true]]:invalid-field has-disabled:opacity-45",
        "has-[textarea]:h-auto has-[>[data-align^=block]]:h-auto has-[>[data-align^=block]]:flex-col",
        "has-[>[data-align=inline-start]]:[&>input]:pl-2 has-[>[data-align=inline-end]]:[&>input]:pr-2",
        className,
      )}
    />
  );
}

const ADDON_ALIGN = {
  "inline-start": "order-first pl-2.5 has-[>button]:pl-1",
  "inline-end": "order-last pr-2.5 has-[>button]:pr-1",
  "block-start": "order-first w-full px-2.5 pt-2",
  "block-end": "order-last w-full px-2.5 pb-2",
};

interface InputGroupAddonProps extends ComponentProps<"div"> {
  align?: keyof typeof ADDON_ALIGN;
}

export function InputGroupAddon({ align = "inline-start", className, ...rest }: InputGroupAddonProps) {
  return (
    <div
      data-slot="input-group-addon"
      data-align={align}
      {...rest}
      className={mergeClassNames(
        "flex shrink-0 items-center gap-1.5 text-muted-foreground text-sm [&_svg:not([class*='size-'])]:size-4",
        ADDON_ALIGN[align],
        className,
      )}
    />
  );
}

export function InputGroupText({ className, ...rest }: ComponentProps<"span">) {
  return (
    <span
      data-slot="input-group-text"
      {...rest}
      className={mergeClassNames("flex items-center gap-2 text-muted-foreground text-sm", className)}
    />
  );
}

// The group draws the border, the ring and the dimming, so its control must not draw them again.
const BARE_CONTROL_CLASS =
  "flex-1 border-0 bg-transparent shadow-none focus-visible:outline-none disabled:opacity-100 aria-invalid:outline-none";

export function InputGroupInput({ className, ...rest }: ComponentProps<typeof Input>) {
  return (
    <Input
      data-slot="input-group-control"
      {...rest}
      className={mergeClassNames(BARE_CONTROL_CLASS, "h-full", className)}
    />
  );
}

export function InputGroupTextarea({ className, ...rest }: ComponentProps<typeof Textarea>) {
  return (
    <Textarea
      data-slot="input-group-control"
      {...rest}
      className={mergeClassNames(BARE_CONTROL_CLASS, className)}
    />
  );
}
