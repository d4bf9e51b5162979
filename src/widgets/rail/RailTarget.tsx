import type { ReactNode } from "react";
import { Link } from "react-router";

export interface RailTargetProps {
  label: string;
  title?: string;
  isActive?: boolean;
  /** Without it the target is a button. */
  to?: string;
  onClick?(): void;
}

/** What one presses in the rail. */
export function RailTarget({
  label,
  title = label,
  isActive = false,
  to,
  onClick,
  className,
  children,
}: RailTargetProps & { className: string; children: ReactNode }) {
  const shared = {
    "aria-label": label,
    "aria-current": isActive ? ("page" as const) : undefined,
    title,
    onClick,
    className: `relative flex shrink-0 outline-none focus-visible:focus-ring ${className}`,
  };
  if (to === undefined) {
    return (
      <button type="button" {...shared}>
        {children}
      </button>
    );
  }
  return (
    <Link to={to} viewTransition {...shared}>
      {children}
    </Link>
  );
}
