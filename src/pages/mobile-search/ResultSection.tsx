import type { ReactNode } from "react";

/** `action` stands beside the heading. */
export function ResultSection({
  title,
  action,
  children,
}: {
  title: string;
  action?: ReactNode;
  children: ReactNode;
}) {
  return (
    <section aria-label={title} className="pb-3">
      <div className="flex min-h-8 items-center justify-between px-2">
        <h2 className="font-semibold text-2xs text-muted-foreground uppercase tracking-wider">{title}</h2>
        {action}
      </div>
      {children}
    </section>
  );
}

interface ResultRowProps {
  icon: ReactNode;
  title: ReactNode;
  subtitle?: ReactNode;
  trailing?: ReactNode;
  onClick: () => void;
}

export function ResultRow({ icon, title, subtitle, trailing, onClick }: ResultRowProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex min-h-12 w-full items-center gap-3 rounded-xl px-2 py-2 text-start outline-none active:bg-accent focus-visible:focus-ring"
    >
      <span className="flex w-7 shrink-0 justify-center text-muted-foreground [&_svg]:size-5">{icon}</span>
      <span className="min-w-0 flex-1">
        <span
          dir="auto"
          className="line-clamp-2 w-fit max-w-full text-[15px] leading-5 [overflow-wrap:anywhere]"
        >
          {title}
        </span>
        {subtitle && <span className="block truncate text-muted-foreground text-ui">{subtitle}</span>}
      </span>
      {trailing && <span className="shrink-0 text-muted-foreground text-xs">{trailing}</span>}
    </button>
  );
}
