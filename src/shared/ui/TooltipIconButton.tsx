import { Button, type ButtonProps } from "./Button";

interface TooltipIconButtonProps extends ButtonProps {
  tooltip: string;
}

/** A button that only shows an icon; the tooltip is also its accessible name. */
export function TooltipIconButton({ tooltip, ...rest }: TooltipIconButtonProps) {
  return <Button variant="ghost" size="icon" title={tooltip} aria-label={tooltip} {...rest} />;
}
