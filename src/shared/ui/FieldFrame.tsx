import type { ReactNode } from "react";
import { mergeClassNames } from "./mergeClassNames";

/** What a field for text takes beside the props of its element. */
export interface TextFieldProps {
  label?: string;
  /** From outside, like a refusal of the server. */
  error?: string | null;
  /** True for a good value, or the text to show. */
  validate?: (text: string) => string | boolean;
  onValueChange?: (text: string, isValid: boolean) => void;
  value?: string;
  wrapperClassName?: string;
}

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
