/*
 * Building blocks for the notices that stand where an app would be: a centred column with a mark,
 * a title, an explanation and an action, two kinds of mark to put in it, and a retry button. They
 * hold no state; whoever uses them picks the parts and the role.
 */
import type { LucideIcon } from "lucide-react";
import { RotateCw } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface AppStateProps {
  /**
   * The one part that is required: a round icon, a ring around the avatar, or a button.
   */
  mark: ReactNode;
  /** Where the mark says it all there is none. */
  title?: string;
  /**
   * Set in a div and not in a paragraph, so callers may pass paragraphs of their own.
   */
  children?: ReactNode;
  /**
   * May be false or undefined, as a condition leaves it; then no empty gap is drawn.
   */
  action?: ReactNode;
  /**
   * "status" is read out when the screen reader is idle, "alert" at once. Without a role a change
   * isn't announced.
   */
  role?: "status" | "alert";
}

/** Says in place of an app why it isn't there. */
export const AppState = ({ mark, title, children, action, role }: AppStateProps) => (
  <div
    role={role}
    className="flex flex-1 flex-col items-center justify-center overflow-y-auto px-8 pb-4 text-center"
  >
    {mark}
    {title && <p className="mt-4 font-semibold text-message">{title}</p>}
    {children && (
      <div className="mt-0.5 max-w-[340px] space-y-1.5 text-muted-foreground text-ui">{children}</div>
    )}
    {action && <div className="mt-3.5">{action}</div>}
  </div>
);

/**
 * Each tone sets background and text together; the icon takes its colour from the text.
 */
const TONES = {
  calm: "bg-accent text-muted-foreground",
  alarm: "bg-destructive-soft text-destructive",
};

/**
 * As large as the start button of a stopped app, so either can stand in the same place. The icon
 * is hidden from screen readers, so the title or the text must carry the meaning.
 */
export const StateMark = ({ icon: Icon, tone = "calm" }: { icon: LucideIcon; tone?: keyof typeof TONES }) => (
  <span
    className={mergeClassNames("flex size-18 shrink-0 items-center justify-center rounded-full", TONES[tone])}
  >
    <Icon aria-hidden className="size-7" />
  </span>
);

/** Something is being done to the app that is drawn inside. */
export const WorkingRing = ({ children }: { children: ReactNode }) => (
  <span className="relative flex size-24 shrink-0 items-center justify-center">
    <svg
      viewBox="0 0 96 96"
      aria-hidden="true"
      className="absolute inset-0 size-full animate-spin fill-none stroke-[3]"
      strokeLinecap="round"
    >
      <circle cx="48" cy="48" r="46" className="stroke-border" />
      <path d="M48 2a46 46 0 0 1 46 46" className="stroke-primary" />
    </svg>
    {children}
  </span>
);

/**
 * Doesn't guard against repeated clicks; it relies on the notice being replaced once the retry
 * begins.
 */
export function AgainButton({ onClick }: { onClick: () => void }) {
  const { t } = useI18n();
  return (
    <Button size="sm" variant="ghost" className="text-primary" onClick={onClick}>
      <RotateCw aria-hidden className="size-3.5" />
      {t("Повторить")}
    </Button>
  );
}
