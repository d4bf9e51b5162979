/*
 * Shows a failure in a box with the alert role, which has screen readers announce it when it
 * appears, and optionally a link that leads out of it.
 */
import { CircleAlert } from "lucide-react";
import { Link } from "react-router";

/**
 * `onClick` runs as well as the navigation to `to`, for example to close a dialog around the note.
 */
interface FailureNoteProps {
  text: string;
  /** The way out of it. */
  action?: { label: string; to: string; onClick?: () => void } | null;
}

export const FailureNote = ({ text, action }: FailureNoteProps) => (
  <div
    role="alert"
    className="flex items-center gap-2 rounded-lg bg-destructive-soft px-3 py-2 text-destructive text-ui"
  >
    <CircleAlert aria-hidden className="size-4 shrink-0" />
    <span className="min-w-0 flex-1">{text}</span>
    {action && (
      <Link
        to={action.to}
        onClick={action.onClick}
        className="rounded-sm font-medium underline underline-offset-2 outline-none focus-visible:focus-ring"
      >
        {action.label}
      </Link>
    )}
  </div>
);
