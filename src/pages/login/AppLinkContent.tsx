import type { LucideIcon } from "lucide-react";
import type { AppLink } from "./appLinks";

/** Two stand beside each other in the desktop application: there the names need the room. */
export const TILE_CLASS =
  "@container flex h-14 w-full overflow-hidden rounded-xl border border-border bg-card shadow-xs transition-colors duration-hover";
export const TILE_ACTION_CLASS =
  "flex min-w-0 flex-1 items-center gap-3 rounded-[inherit] px-3.5 text-left outline-none transition-colors duration-hover hover:bg-accent @max-[12rem]:gap-2 @max-[12rem]:px-2";

export function AppLinkAnchor({ link, trailIcon }: { link: AppLink; trailIcon?: LucideIcon }) {
  return (
    <a
      href={link.href}
      target="_blank"
      rel="noopener noreferrer"
      aria-label={`${link.name}, ${link.caption}`}
      className={TILE_ACTION_CLASS}
    >
      <AppLinkContent link={link} trailIcon={trailIcon} />
    </a>
  );
}

export function AppLinkContent({
  link: { icon: Icon, caption, name },
  trailIcon: TrailIcon,
}: {
  link: Omit<AppLink, "href" | "isDirect">;
  trailIcon?: LucideIcon;
}) {
  return (
    <>
      <span className="flex size-8 shrink-0 items-center justify-center rounded-lg bg-primary-soft text-primary @max-[12rem]:size-7">
        <Icon className="size-[18px]" />
      </span>
      <span className="min-w-0 flex-1">
        <span className="block truncate text-muted-foreground text-xs">{caption}</span>
        <span className="block truncate font-semibold text-sm leading-[18px]">{name}</span>
      </span>
      {TrailIcon && (
        <TrailIcon className="size-4 text-faint-foreground rtl:[&.lucide-chevron-right]:rotate-180" />
      )}
    </>
  );
}
