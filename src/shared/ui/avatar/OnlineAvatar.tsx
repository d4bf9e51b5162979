/*
 * Draws an avatar and, for someone online, a small dot at its lower right corner. The outer span
 * is the positioning parent of the dot, and one `size` value drives both, so dot and picture stay
 * in proportion.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { Avatar, type AvatarSize } from "./Avatar";

/**
 * `Record` makes the compiler ask for an entry here whenever `AvatarSize` gains a value.
 */
const DOT_SIZES: Record<AvatarSize, string> = {
  xs: "size-2 ring-[1.5px]",
  sm: "size-2.5 ring-2",
  md: "size-2.5 ring-2",
  lg: "size-3 ring-2",
  xl: "size-3 ring-2",
  "2xl": "size-4 ring-3",
};

interface OnlineAvatarProps {
  isOnline: boolean;
  avatarUrl?: string | null;
  name?: string | null;
  size?: AvatarSize;
  /**
   * Goes to the picture, not to the wrapper or the dot.
   */
  className?: string;
}

/** The ring of the dot takes the colour of the ground from `--under`, by default the card's. */
export function OnlineAvatar({ isOnline, avatarUrl, name, size = "md", className }: OnlineAvatarProps) {
  const { t } = useI18n();
  return (
    <span className="relative inline-flex shrink-0">
      <Avatar name={name} src={avatarUrl} size={size} className={className} />
      {isOnline && (
        <span
          role="img"
          aria-label={t("онлайн")}
          className={mergeClassNames(
            "absolute right-0 bottom-0 rounded-full bg-presence ring-(--under,var(--card))",
            DOT_SIZES[size],
          )}
        />
      )}
    </span>
  );
}
