import { memo, useState } from "react";
import { mergeClassNames } from "../mergeClassNames";
import { nameColor, nameInitials } from "./identityLook";

const SIZES = {
  xs: "size-5 text-[9px]",
  sm: "size-7 text-tiny",
  md: "size-8 text-xs",
  lg: "size-10 text-sm",
  xl: "size-12 text-base",
  "2xl": "size-18 text-2xl",
};

export type AvatarSize = keyof typeof SIZES;

interface AvatarProps {
  name?: string | null;
  src?: string | null;
  size?: AvatarSize;
  className?: string;
  onImageError?: () => void;
}

export const Avatar = memo(function Avatar({ name, src, size = "md", className, onImageError }: AvatarProps) {
  const [failedSrc, setFailedSrc] = useState<string | null>(null);
  const [loadedSrc, setLoadedSrc] = useState<string | null>(null);
  const imageSrc = src && src !== failedSrc ? src : null;
  const initials = name ? nameInitials(name) : "";

  return (
    <span
      data-slot="avatar"
      style={{
        backgroundColor: name ? nameColor(name) : imageSrc ? undefined : "var(--muted-foreground)",
      }}
      className={mergeClassNames(
        "relative inline-flex shrink-0 select-none items-center justify-center overflow-hidden rounded-full font-semibold text-white leading-none tracking-wide",
        "transition-transform duration-hover hover:scale-105",
        SIZES[size],
        className,
      )}
    >
      {/* They would shine through a logo without a ground. */}
      {initials && (!imageSrc || imageSrc !== loadedSrc) && (
        <span aria-hidden={imageSrc !== null}>{initials}</span>
      )}
      {imageSrc && (
        <img
          src={imageSrc}
          alt={name ?? ""}
          decoding="async"
          draggable={false}
          className="absolute inset-0 size-full object-cover"
          onLoad={() => setLoadedSrc(imageSrc)}
          onError={() => {
            setFailedSrc(imageSrc);
            onImageError?.();
          }}
        />
      )}
    </span>
  );
});
