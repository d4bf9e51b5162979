/*
 * Renders a round back button and the page's heading as siblings without a wrapper, so the parent
 * has to lay them out in a row. The button goes to the given path, not one step back in the
 * history, so it works on a page opened directly too.
 */
import { ArrowLeft } from "lucide-react";
import { useNavigate } from "react-router";
import { TooltipIconButton } from "../TooltipIconButton";

interface BackHeadingProps {
  title: string;
  backTo: string;
  backLabel: string;
}

/** The title of a page that lies under another one, and the way back. */
export function BackHeading({ title, backTo, backLabel }: BackHeadingProps) {
  const navigate = useNavigate();
  return (
    <>
      <TooltipIconButton
        tooltip={backLabel}
        className="size-9 rounded-full bg-card shadow-card hover:bg-accent-strong max-md:size-touch"
        onClick={() => void navigate(backTo)}
      >
        <ArrowLeft className="rtl:rotate-180" />
      </TooltipIconButton>
      <h1 className="min-w-0 truncate font-semibold text-base">{title}</h1>
    </>
  );
}
