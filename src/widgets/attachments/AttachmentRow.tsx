import { ChevronRight, type LucideIcon } from "lucide-react";
import type { DragEventHandler, ReactNode } from "react";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

export type AttachmentRowVariant = "flat" | "card";

interface AttachmentRowIconProps {
  icon?: LucideIcon;
  children?: ReactNode;
  variant?: AttachmentRowVariant;
  accent?: boolean;
}

export function AttachmentRowIcon({
  icon: Icon,
  children,
  variant = "flat",
  accent,
}: AttachmentRowIconProps) {
  const tint =
    variant === "card" || accent ? "bg-primary-soft text-primary" : "bg-muted text-muted-foreground";
  return (
    <span
      aria-hidden
      className={mergeClassNames(
        "flex size-9 shrink-0 items-center justify-center rounded-md [&_svg]:size-4",
        variant === "card" && "rounded-lg ring-1 ring-primary/10",
        tint,
      )}
    >
      {children ?? (Icon && <Icon />)}
    </span>
  );
}

interface AttachmentRowProps {
  /** In place of the icon's tile. */
  leading?: ReactNode;
  icon?: LucideIcon;
  title: ReactNode;
  meta?: ReactNode;
  accent?: boolean;
  trailing?: ReactNode;
  variant?: AttachmentRowVariant;
  draggable?: boolean;
  onDragStart?: DragEventHandler;
  /** Opens in a new tab; without it and without `onClick` the row is only read. */
  href?: string;
  download?: string | boolean;
  onClick?: () => void;
}

/** One file, link or document in a list. */
export function AttachmentRow({
  leading,
  icon,
  title,
  meta,
  accent,
  trailing,
  variant = "flat",
  draggable,
  onDragStart,
  href,
  download,
  onClick,
}: AttachmentRowProps) {
  const isCard = variant === "card";
  const isPressable = href !== undefined || onClick !== undefined;
  const row = {
    draggable,
    onDragStart,
    className: mergeClassNames(
      "group/row flex w-full min-w-0 items-center text-start outline-none transition duration-hover",
      isCard ? "gap-3 rounded-xl p-2.5" : "gap-2.5 rounded-md px-2 py-1.5",
      isPressable && "hover:bg-accent focus-visible:focus-ring",
      isPressable && isCard && "hover:ring-1 hover:ring-border",
    ),
  };
  const content = (
    <>
      {leading ?? <AttachmentRowIcon icon={icon} accent={accent} variant={variant} />}
      <span className="flex min-w-0 flex-1 flex-col">
        <span title={textOf(title)} className="truncate font-medium text-sm">
          {title}
        </span>
        {meta && (
          <span title={textOf(meta)} className="truncate text-muted-foreground text-xs">
            {meta}
          </span>
        )}
      </span>
      {trailing ? (
        <span className="shrink-0 text-muted-foreground text-xs">{trailing}</span>
      ) : (
        isCard &&
        isPressable && (
          <ChevronRight
            aria-hidden
            className="size-4 text-faint-foreground opacity-0 transition-opacity duration-hover group-hover/row:opacity-100 rtl:rotate-180"
          />
        )
      )}
    </>
  );

  if (href !== undefined) {
    return (
      <a {...row} href={href} download={download} target="_blank" rel="noopener noreferrer">
        {content}
      </a>
    );
  }
  if (!onClick) return <div {...row}>{content}</div>;
  return (
    <button type="button" {...row} onClick={onClick}>
      {content}
    </button>
  );
}

const textOf = (content: ReactNode) => (typeof content === "string" ? content : undefined);
