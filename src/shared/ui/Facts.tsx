import { Children, type ReactNode } from "react";

/** Short facts in a row; a dot stands only between two that share a line. */
export const Facts = ({ children }: { children: ReactNode }) => (
  <span className="block overflow-hidden text-muted-foreground text-xs">
    <span className="-ml-[11px] flex flex-wrap">
      {Children.map(
        children,
        (fact) =>
          fact && (
            <span className="relative pl-[11px] before:absolute before:left-0 before:w-[11px] before:text-center before:content-['·']">
              {fact}
            </span>
          ),
      )}
    </span>
  </span>
);
