import type { ComponentProps } from "react";
import { mergeClassNames } from "./mergeClassNames";

interface CardProps extends ComponentProps<"div"> {
  size?: "default" | "sm";
}

export function Card({ size = "default", className, ...rest }: CardProps) {
  return (
    <div
      data-slot="card"
      data-size={size}
      {...rest}
      className={mergeClassNames(
        "group/card flex flex-col gap-4 rounded-2xl bg-card py-4 text-card-foreground text-sm shadow-card data-[size=sm]:gap-3 data-[size=sm]:py-3",
        "has-data-[slot=card-footer]:pb-0 has-[>img:first-child]:pt-0 has-[>img:last-child]:pb-0 [&>img:first-child]:rounded-t-2xl [&>img:last-child]:rounded-b-2xl",
        className,
      )}
    />
  );
}

export function CardHeader({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="card-header"
      {...rest}
      className={mergeClassNames("flex flex-col gap-1 px-4 group-data-[size=sm]/card:px-3", className)}
    />
  );
}

export function CardTitle({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="card-title"
      {...rest}
      className={mergeClassNames("font-medium text-base group-data-[size=sm]/card:text-sm", className)}
    />
  );
}

export function CardDescription({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="card-description"
      {...rest}
      className={mergeClassNames("text-muted-foreground", className)}
    />
  );
}

export function CardContent({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="card-content"
      {...rest}
      className={mergeClassNames("px-4 group-data-[size=sm]/card:px-3", className)}
    />
  );
}

export function CardFooter({ className, ...rest }: ComponentProps<"div">) {
  return (
    <div
      data-slot="card-footer"
      {...rest}
      className={mergeClassNames(
        "flex items-center gap-2 border-t p-4 group-data-[size=sm]/card:p-3",
        className,
      )}
    />
  );
}
