import type { ComponentPropsWithoutRef } from "react";
import { mergeClassNames } from "../mergeClassNames";
import { joinShimmer } from "./shimmer";

/** A grey bone in place of something that loads; `className` gives it its size. */
export function Skeleton({ className, ...rest }: ComponentPropsWithoutRef<"div">) {
  return (
    <div
      data-slot="skeleton"
      aria-hidden="true"
      {...rest}
      ref={joinShimmer}
      className={mergeClassNames("skeleton-bone shrink-0 rounded-md", className)}
    />
  );
}

/** The line box is as high as text of that size, so the text that comes moves nothing. */
const LINES = {
  "2xs": { box: "h-3.5", bone: "h-[7px] rounded-full" },
  xs: { box: "h-4", bone: "h-2 rounded-full" },
  "xs-relaxed": { box: "h-[19.5px]", bone: "h-2 rounded-full" },
  sm: { box: "h-5", bone: "h-[9px] rounded-full" },
  base: { box: "h-6", bone: "h-2.5 rounded-full" },
  lg: { box: "h-7", bone: "h-3 rounded-full" },
  xl: { box: "h-7", bone: "h-3.5 rounded-full" },
  "2xl": { box: "h-8", bone: "h-4 rounded-md" },
  "3xl": { box: "h-9", bone: "h-5 rounded-md" },
  "4xl": { box: "h-10", bone: "h-6 rounded-lg" },
};

interface SkeletonLineProps {
  size?: keyof typeof LINES;
  className?: string;
  lineClassName?: string;
}

/** One line of text that loads; `className` gives the bone its width. */
export function SkeletonLine({ size = "sm", className, lineClassName }: SkeletonLineProps) {
  const { box, bone } = LINES[size];
  return (
    <div aria-hidden="true" className={mergeClassNames("flex items-center", box, lineClassName)}>
      <Skeleton className={mergeClassNames("w-24 max-w-full", bone, className)} />
    </div>
  );
}
