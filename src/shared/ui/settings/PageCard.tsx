import type { ComponentProps } from "react";
import { mergeClassNames } from "../mergeClassNames";

/** One block of a page beside the settings. */
export const PageCard = ({ className, ...rest }: ComponentProps<"section">) => (
  <section
    {...rest}
    className={mergeClassNames("rounded-2xl bg-card p-5 text-sm shadow-card max-md:p-4", className)}
  />
);
