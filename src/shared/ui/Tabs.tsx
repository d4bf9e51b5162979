import { Tabs as Kit } from "@base-ui/react/tabs";
import { type ComponentProps, createContext, use } from "react";
import type { KitProps } from "./kitProps";
import { mergeClassNames } from "./mergeClassNames";
import { useTabIndicator } from "./useTabIndicator";

/** Tells a tab whether it stands in a list with a moving line under it. */
const IsInLineList = createContext(false);

export function Tabs({
  orientation = "horizontal",
  className,
  ...rest
}: KitProps<ComponentProps<typeof Kit.Root>>) {
  return (
    <Kit.Root
      data-slot="tabs"
      data-orientation={orientation}
      orientation={orientation}
      {...rest}
      className={mergeClassNames(
        "group/tabs flex min-w-0 gap-3",
        orientation === "horizontal" && "flex-col",
        className,
      )}
    />
  );
}

type ListProps = KitProps<ComponentProps<typeof Kit.List>>;

export function TabsList({
  variant = "default",
  className,
  ...rest
}: ListProps & { variant?: "default" | "line" }) {
  if (variant === "line") return <TabsLineList className={className} {...rest} />;
  return (
    <Kit.List
      data-slot="tabs-list"
      data-variant="default"
      {...rest}
      className={mergeClassNames(
        "inline-flex w-fit items-center rounded-lg bg-muted p-0.5 group-data-[orientation=horizontal]/tabs:h-control group-data-[orientation=vertical]/tabs:flex-col",
        className,
      )}
    />
  );
}

/** Tabs over a hairline, with a line that follows the selected one. */
function TabsLineList({ className, ...rest }: ListProps) {
  const { containerRef, indicator } = useTabIndicator();
  return (
    <IsInLineList value={true}>
      <div ref={containerRef} className={mergeClassNames("relative", className)}>
        <Kit.List data-slot="tabs-list" data-variant="line" {...rest} className="flex gap-4 border-b" />
        {indicator && <TabUnderline {...indicator} className="h-0.5" />}
      </div>
    </IsInLineList>
  );
}

interface TabUnderlineProps {
  left: number;
  width: number;
  className?: string;
}

/** The line itself, for a positioned row that measures its tabs with `useTabIndicator`. */
function TabUnderline({ left, width, className }: TabUnderlineProps) {
  return (
    <span
      aria-hidden="true"
      style={{ left, width }}
      className={mergeClassNames(
        "pointer-events-none absolute bottom-0 rounded-full bg-primary transition-[left,width] duration-spring ease-spring",
        className,
      )}
    />
  );
}

export function TabsTrigger({ className, children, ...rest }: KitProps<ComponentProps<typeof Kit.Tab>>) {
  const isInLineList = use(IsInLineList);
  return (
    <Kit.Tab
      data-slot="tabs-trigger"
      {...rest}
      className={mergeClassNames(
        "flex shrink-0 select-none items-center justify-center whitespace-nowrap font-medium text-muted-foreground outline-none transition-colors duration-hover hover:text-foreground",
        "focus-visible:focus-ring data-disabled:pointer-events-none data-active:text-foreground data-disabled:opacity-45",
        isInLineList
          ? "pb-2.5 text-sm"
          : "h-7 rounded-md px-3 text-ui data-active:bg-card data-active:shadow-xs dark:data-active:bg-accent-strong",
        className,
      )}
    >
      <span data-text="" className="inline-flex items-center gap-1.5 [&_svg:not([class*='size-'])]:size-4">
        {children}
      </span>
    </Kit.Tab>
  );
}

export function TabsContent({ className, ...rest }: KitProps<ComponentProps<typeof Kit.Panel>>) {
  return (
    <Kit.Panel
      data-slot="tabs-content"
      {...rest}
      className={mergeClassNames("min-h-0 flex-1 text-sm outline-none", className)}
    />
  );
}
