import type { ReactNode } from "react";
import { agentKindStyle } from "@/entities/agents/kindStyle";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ACCENT_COLORS } from "@/shared/ui/accents";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { AgentKindMark } from "./AgentKindMark";

interface AgentTileFrameProps {
  kindId: string;
  /** Of the kind, as the catalog has it. */
  kindName?: string;
  name: string;
  description: string;
  /** What a click on the tile does. */
  label: string;
  onClick: () => void;
  index: number;
  /** At the right of the first line. */
  aside: ReactNode;
  footer: ReactNode;
  className?: string;
}

const STEP_MS = 20;
const LONGEST_DELAY_MS = 240;

/** An agent, or one that could be taken. */
export function AgentTileFrame({
  kindId,
  kindName,
  name,
  description,
  label,
  onClick,
  index,
  aside,
  footer,
  className,
}: AgentTileFrameProps) {
  const { t } = useI18n();
  const look = agentKindStyle(kindId, kindName);
  return (
    <li
      style={{ transitionDelay: `${Math.min(index * STEP_MS, LONGEST_DELAY_MS)}ms` }}
      className={mergeClassNames(
        "group/tile relative flex flex-col gap-2.5 rounded-2xl border border-transparent bg-card p-4 text-start shadow-card transition duration-220 ease-out hover:bg-accent starting:translate-y-1 starting:opacity-0",
        className,
      )}
    >
      <div className="flex h-6 items-center gap-1.5 text-muted-foreground text-xs">
        <span
          aria-hidden
          className="size-2 rounded-full"
          style={{ background: ACCENT_COLORS[look.accent] }}
        />
        <span className="min-w-0 flex-1 truncate">{kindName || t(look.label)}</span>
        {aside}
      </div>
      <div className="flex min-w-0 items-center gap-3">
        <AgentKindMark kindId={kindId} name={kindName} />
        <button
          type="button"
          title={label}
          aria-label={label}
          onClick={onClick}
          className="min-w-0 truncate font-semibold text-sm outline-none after:absolute after:inset-0 after:rounded-2xl focus-visible:after:focus-ring"
        >
          {name}
        </button>
      </div>
      <p className="line-clamp-2 text-muted-foreground text-ui">{description}</p>
      <div className="mt-auto flex items-center gap-1.5 text-ui">{footer}</div>
    </li>
  );
}

export function ConnectedMark() {
  const { t } = useI18n();
  return (
    <span className="flex items-center gap-1.5 text-muted-foreground text-ui">
      <span aria-hidden className="size-2 rounded-full bg-success" />
      {t("Подключён")}
    </span>
  );
}
