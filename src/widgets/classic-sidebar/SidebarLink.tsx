import type { LucideIcon } from "lucide-react";
import type { MouseEvent, ReactNode } from "react";
import { Link } from "react-router";
import { routeSegments } from "@/shared/lib/routes/parsers";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { NAV_ITEM_ACTIVE_CLASS, NAV_ITEM_BASE_CLASS, NAV_ITEM_IDLE_CLASS } from "@/shared/ui/navRow";

/** What the sections of agents and channels need. */
export interface SidebarPlace {
  teamId: string;
  pathname: string;
  onNavigate?: () => void;
}

interface SidebarLinkProps {
  /** The address of the thing. All pages below it belong to it. */
  to: string;
  pathname: string;
  icon: LucideIcon;
  name: string;
  title?: string;
  onClick?: (event: MouseEvent) => void;
  /** At the end of the row. */
  children?: ReactNode;
}

export function SidebarLink({
  to,
  pathname,
  icon: Icon,
  name,
  title = name,
  onClick,
  children,
}: SidebarLinkProps) {
  const isActive = routeSegments(pathname).slice(0, 2).join("/") === routeSegments(to).join("/");
  return (
    <Link
      to={to}
      viewTransition
      title={title}
      aria-current={isActive ? "page" : undefined}
      onClick={onClick}
      className={mergeClassNames(
        NAV_ITEM_BASE_CLASS,
        "text-sm max-md:h-touch",
        isActive ? NAV_ITEM_ACTIVE_CLASS : NAV_ITEM_IDLE_CLASS,
      )}
    >
      <Icon
        aria-hidden
        className={mergeClassNames("size-4 shrink-0", !isActive && "text-muted-foreground")}
      />
      <span className="min-w-0 flex-1 truncate">{name}</span>
      {children}
    </Link>
  );
}
