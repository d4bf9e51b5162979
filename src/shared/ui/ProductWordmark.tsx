/*
 * Draws the product's name as unselectable text, its last two letters in the primary colour.
 */
import { mergeClassNames } from "./mergeClassNames";

/**
 * The keys are also the values the `size` prop accepts, so a size added here is allowed at once.
 */
const SIZES = { xs: "text-2xs", sm: "text-xs", md: "text-sm", lg: "text-lg" };

interface ProductWordmarkProps {
  size?: keyof typeof SIZES;
  className?: string;
}

export function ProductWordmark({ size = "sm", className }: ProductWordmarkProps) {
  return (
    <span
      className={mergeClassNames("select-none font-semibold text-muted-foreground", SIZES[size], className)}
    >
      Quil<span className="text-primary">lo</span>
    </span>
  );
}
