import type { ReactNode } from "react";
import { mergeClassNames } from "./mergeClassNames";

interface FieldFrameProps {
  label?: string;
  /** What is wrong with the value. */
  message?: string | null;
  className?: string;
  /** The one field that the label names. */
  children: ReactNode;
}

export function FieldFrame({ label, message, className, children }: FieldFrameProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the field is among the children
    <label className={mergeClassNames("flex flex-col gap-1", className)}>
      {label && <span className="font-medium text-ui">{label}</span>}
      {children}
      {message && <span className="text-destructive text-xs">{message}</span>}
    </label>
  );
}
