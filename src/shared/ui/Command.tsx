import { Command as Kit } from "cmdk";
import { Search } from "lucide-react";
import type { ComponentProps } from "react";
import { mergeClassNames } from "./mergeClassNames";

/** A list that filters as the user types. An item is known by its `value`; `keywords` are what search finds. */
export function Command({ className, ...rest }: ComponentProps<typeof Kit>) {
  return (
    <Kit
      data-slot="command"
      {...rest}
      className={mergeClassNames("flex min-h-0 w-full flex-col overflow-hidden", className)}
    />
  );
}

export function CommandInput({ className, ...rest }: ComponentProps<typeof Kit.Input>) {
  return (
    <div
      data-slot="command-input-wrapper"
      className="flex h-10 shrink-0 items-center gap-2 border-border border-b px-3"
    >
      <Search aria-hidden className="size-4 text-muted-foreground" />
      <Kit.Input
        data-slot="command-input"
        {...rest}
        className={mergeClassNames(
          "h-full min-w-0 flex-1 bg-transparent text-base outline-none placeholder:text-faint-foreground disabled:opacity-45 md:text-sm",
          className,
        )}
      />
    </div>
  );
}

export function CommandList({ className, ...rest }: ComponentProps<typeof Kit.List>) {
  return (
    <Kit.List
      data-slot="command-list"
      {...rest}
      className={mergeClassNames("max-h-72 scroll-py-1.5 overflow-y-auto overflow-x-hidden p-1.5", className)}
    />
  );
}

export function CommandEmpty({ className, ...rest }: ComponentProps<typeof Kit.Empty>) {
  return (
    <Kit.Empty
      data-slot="command-empty"
      {...rest}
      className={mergeClassNames("py-6 text-center text-muted-foreground text-sm", className)}
    />
  );
}

export function CommandGroup({ className, ...rest }: ComponentProps<typeof Kit.Group>) {
  return (
    <Kit.Group
      data-slot="command-group"
      {...rest}
      className={mergeClassNames(
        "**:[[cmdk-group-heading]]:px-1.5 **:[[cmdk-group-heading]]:py-1 **:[[cmdk-group-heading]]:text-muted-foreground **:[[cmdk-group-heading]]:text-xs",
        className,
      )}
    />
  );
}

export function CommandItem({ className, ...rest }: ComponentProps<typeof Kit.Item>) {
  return (
    <Kit.Item
      data-slot="command-item"
      {...rest}
      className={mergeClassNames(
        "flex min-h-8 cursor-default select-none items-center gap-2 rounded-md px-1.5 text-sm outline-none data-[disabled=true]:pointer-events-none data-[selected=true]:bg-accent data-[disabled=true]:opacity-45 [&_svg:not([class*='size-'])]:size-4",
        className,
      )}
    />
  );
}
