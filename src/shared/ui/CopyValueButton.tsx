import { Check, Copy } from "lucide-react";
import { Button } from "./Button";
import { useCopyMark } from "./useCopyMark";

interface CopyValueButtonProps {
  value: string;
  label: string;
  size?: "md" | "sm";
  /** Said once it is copied. */
  doneText?: string;
  className?: string;
}

export function CopyValueButton({ value, label, size = "md", doneText, className }: CopyValueButtonProps) {
  const { isCopied, copy } = useCopyMark(doneText);
  return (
    <Button
      variant="ghost"
      size={size === "md" ? "icon-sm" : "icon-xs"}
      aria-label={label}
      title={label}
      className={className}
      onClick={() => void copy(value)}
    >
      {isCopied ? <Check className="text-success" /> : <Copy className="text-muted-foreground" />}
    </Button>
  );
}
