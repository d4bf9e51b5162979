import type { ComponentProps } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

interface ComposerButtonProps extends ComponentProps<typeof TooltipIconButton> {
  isFilled?: boolean;
}

/** The round buttons beside the text. A finger may also hit the edge around them. */
export function ComposerButton({ isFilled = false, className, ...rest }: ComposerButtonProps) {
  return (
    <TooltipIconButton
      {...rest}
      className={mergeClassNames(
        "relative mb-0.5 size-9 rounded-full after:absolute after:-inset-1 [&>svg]:size-[18px]",
        isFilled
          ? "bg-primary text-primary-foreground hover:bg-primary-hover"
          : "text-muted-foreground hover:text-foreground in-[[data-chat-background]]:bg-card",
        className,
      )}
    />
  );
}
