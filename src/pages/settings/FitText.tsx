/*
 * Shows the full text where it fits on its line and the short one where it doesn't, judged by an
 * invisible copy of the full text.
 */
import { useCallback, useState } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface FitTextProps {
  full: string;
  /** For when the full one doesn't fit on its line. */
  short: string | null;
  className?: string;
}

export function FitText({ full, short, className }: FitTextProps) {
  const [fits, setFits] = useState(true);
  const measureRef = useCallback((copy: HTMLElement | null) => {
    const line = copy?.parentElement;
    if (!line) return;
    // The copy keeps its full width whichever text is shown, so the full one can return: at 220 px
    // it fails on a 200 px line and fits again at 220.
    const sizes = new ResizeObserver(() => setFits(copy.offsetWidth <= line.clientWidth));
    sizes.observe(copy);
    sizes.observe(line);
    return () => sizes.disconnect();
  }, []);
  return (
    <span title={full} className={mergeClassNames("relative block truncate", className)}>
      {fits ? full : (short ?? full)}
      <span ref={measureRef} aria-hidden className="invisible absolute start-0 w-max">
        {full}
      </span>
    </span>
  );
}
