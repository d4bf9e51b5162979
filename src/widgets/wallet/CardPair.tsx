import type { ReactNode } from "react";

/** Two cards beside each other where there is room; one alone takes all of it. */
export const CardPair = ({ children }: { children: ReactNode }) => (
  <div className="@container">
    <div className="grid @min-[45rem]:grid-cols-2 gap-3 *:only:col-span-full *:min-w-0">{children}</div>
  </div>
);
