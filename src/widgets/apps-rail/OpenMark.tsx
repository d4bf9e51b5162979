import { mergeClassNames } from "@/shared/ui/mergeClassNames";

/** At the left edge: a bar for what one sees, a dot for what runs behind it. */
export const OpenMark = ({ isShown }: { isShown: boolean }) => (
  <i
    className={mergeClassNames(
      "absolute top-1/2 left-0 -translate-y-1/2 bg-primary",
      isShown ? "h-6 w-[3px] rounded-r-full" : "left-1.5 size-1 rounded-full bg-muted-foreground",
    )}
  />
);
