import type { ReactNode } from "react";

/** Tells in the header of a page where Escape leads, given the room. */
export const EscapeHint = ({ children }: { children: ReactNode }) => (
  <span className="absolute right-6 flex items-center gap-1.5 text-muted-foreground text-xs max-xl:hidden">
    <kbd className="rounded-sm border bg-card px-1.5 py-0.5 font-sans text-tiny">Esc</kbd>
    {children}
  </span>
);
