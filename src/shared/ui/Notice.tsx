/*
 * Draws a tinted box with a warning triangle, a title, an explanation and an optional action
 * below. The tone picks the colours only; icon, layout and role stay the same. As a status it is
 * announced politely, without interrupting.
 */
import { TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { mergeClassNames } from "./mergeClassNames";

interface NoticeProps {
  tone: "destructive" | "warning";
  /** What happened. */
  title: string;
  /** What to do. */
  children: ReactNode;
  action?: ReactNode;
}

/** Calm words inside a card. */
export function Notice({ tone, title, children, action }: NoticeProps) {
  // Shared by the icon and the title; the background follows the tone separately, and the
  // explanation keeps the inherited text colour.
  const color = tone === "destructive" ? "text-destructive" : "text-warning";
  return (
    <div
      role="status"
      className={mergeClassNames(
        "flex gap-2.5 rounded-xl p-3 text-ui",
        tone === "destructive" ? "bg-destructive-soft" : "bg-warning-soft",
      )}
    >
      <TriangleAlert aria-hidden className={mergeClassNames("mt-px size-4 shrink-0", color)} />
      <div className="min-w-0 flex-1">
        <p className={mergeClassNames("font-semibold", color)}>{title}</p>
        <div className="mt-0.5">{children}</div>
        {action && <div className="mt-2.5">{action}</div>}
      </div>
    </div>
  );
}
