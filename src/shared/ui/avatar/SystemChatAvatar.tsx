/*
 * Draws a bell on a round tinted ground as the avatar of a chat, with `label` as the name that
 * screen readers give it.
 */
import { Bell } from "lucide-react";
import { mergeClassNames } from "../mergeClassNames";

/**
 * An entry also sizes the icon through `[&_svg]`, so circle and bell change together. The keys are
 * the allowed values of `size`.
 */
const SIZES = {
  sm: "size-7 [&_svg]:size-3.5",
  md: "size-8 [&_svg]:size-4",
  lg: "size-10 [&_svg]:size-[18px]",
  xl: "size-11 [&_svg]:size-5",
  "2xl": "size-20 [&_svg]:size-9",
};

interface SystemChatAvatarProps {
  label: string;
  size?: keyof typeof SIZES;
  className?: string;
}

/** The chat in which the product itself writes. */
export function SystemChatAvatar({ label, size = "lg", className }: SystemChatAvatarProps) {
  return (
    <span
      role="img"
      aria-label={label}
      className={mergeClassNames(
        "inline-flex shrink-0 select-none items-center justify-center rounded-full bg-primary-soft text-primary",
        SIZES[size],
        className,
      )}
    >
      <Bell aria-hidden />
    </span>
  );
}
