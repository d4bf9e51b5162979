import type { LucideIcon } from "lucide-react";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";

interface WindowButtonProps {
  icon: LucideIcon;
  label: string;
  isPressed?: boolean;
  onClick: () => void;
}

/** Closes or enlarges what a pane shows. */
export const WindowButton = ({ icon: Icon, label, isPressed, onClick }: WindowButtonProps) => (
  <button
    type="button"
    aria-label={label}
    title={label}
    aria-pressed={isPressed}
    onClick={onClick}
    className={CHAT_HEADER_ROUND_BUTTON_CLASS}
  >
    <Icon aria-hidden className="size-[18px]" />
  </button>
);
