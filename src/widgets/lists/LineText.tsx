import type { ReactNode } from "react";
import { hasRightToLeft, splitLabel } from "@/shared/lib/text/direction";

interface LineTextProps {
  /** Stands before the text, if that doesn't name its author itself. */
  label?: ReactNode;
  /** "Анна: Договор у юристов", as `afterLabel` writes it. */
  text: string;
}

/**
 * The words of a row, which cuts them off. From right to left they stand in a box of their own beside their author: in
 * one with him they would show their end.
 */
export function LineText({ label, text }: LineTextProps) {
  if (!hasRightToLeft(text)) {
    return (
      <>
        {label}
        {label && " "}
        {text}
      </>
    );
  }
  const [author, words] = label ? [label, text] : splitLabel(text);
  return (
    <span className="flex gap-[0.25em]">
      {author && <span className="max-w-1/2 shrink-0 truncate">{author}</span>}
      <bdi className="line-clamp-2 text-ellipsis">{words}</bdi>
    </span>
  );
}
