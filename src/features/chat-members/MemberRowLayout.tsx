import type { ReactNode } from "react";
import type { MemberRole } from "@/entities/team-overview/records";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface MemberRowLayoutProps {
  avatar: ReactNode;
  name: string;
  /** Under the name. */
  note?: ReactNode;
  /** At the end of the row, where the buttons appear. */
  marks?: ReactNode;
  actions?: ReactNode;
  isEmphasised?: boolean;
}

/** One line of a list of members. A pointer on it, or the keyboard's focus, brings its buttons. */
export function MemberRowLayout({
  avatar,
  name,
  note,
  marks,
  actions,
  isEmphasised = false,
}: MemberRowLayoutProps) {
  return (
    <li
      className={mergeClassNames(
        "group/row -mx-2 flex min-h-10 items-center gap-2.5 rounded-lg px-2 hover:bg-accent max-md:min-h-touch",
        isEmphasised && "bg-primary-soft [--under:var(--primary-soft)] hover:bg-primary-soft",
      )}
    >
      <span title={name} className="relative flex min-w-0 flex-1 items-center gap-2.5 self-stretch">
        {avatar}
        <span className="flex min-w-0 flex-1 flex-col">
          <bdi className="truncate font-medium text-sm">{name}</bdi>
          {note}
        </span>
      </span>
      <span className="grid shrink-0 items-center justify-items-end *:[grid-area:1/1] max-md:flex max-md:gap-1 [@media(hover:none)]:flex [@media(hover:none)]:gap-1">
        <span
          className={mergeClassNames(
            "pointer-events-none flex items-center gap-1.5 text-muted-foreground text-xs",
            Boolean(actions) &&
              "transition-opacity duration-hover md:group-has-focus-visible/row:opacity-0 md:group-hover/row:opacity-0 md:group-has-aria-expanded/row:opacity-0",
          )}
        >
          {marks}
        </span>
        {actions && <span className="flex transition-opacity duration-hover md:row-action">{actions}</span>}
      </span>
    </li>
  );
}

const ROLE_LABELS = { OWNER: "владелец", ADMIN: "админ", USER: null };

export function RoleBadge({ role }: { role: MemberRole | null }) {
  const { t } = useI18n();
  const label = role && ROLE_LABELS[role];
  return label ? <span>{t(label)}</span> : null;
}
