import { LayoutGrid } from "lucide-react";
import { useState } from "react";
import { mergeClassNames } from "../mergeClassNames";
import { appGradient, nameInitials } from "./identityLook";

interface AppAvatarProps {
  appId: string;
  avatarUrl?: string | null;
  fallbackName?: string | null;
  /** Box size and rounding. */
  className?: string;
  /** Size of the initials or of the icon. */
  iconClassName?: string;
}

export function AppAvatar({ appId, avatarUrl, fallbackName, className, iconClassName }: AppAvatarProps) {
  const [failedUrl, setFailedUrl] = useState<string | null>(null);
  const imageUrl = avatarUrl && avatarUrl !== failedUrl ? avatarUrl : null;
  const initials = fallbackName ? nameInitials(fallbackName) : "";

  return (
    <span
      data-slot="app-avatar"
      style={{ backgroundImage: imageUrl ? undefined : appGradient(appId) }}
      className={mergeClassNames(
        "inline-flex shrink-0 select-none items-center justify-center overflow-hidden",
        className,
      )}
    >
      {imageUrl ? (
        <img
          src={imageUrl}
          alt=""
          loading="lazy"
          draggable={false}
          className="size-full object-cover"
          onError={() => setFailedUrl(imageUrl)}
        />
      ) : initials ? (
        <span aria-hidden className={mergeClassNames("font-semibold text-white leading-none", iconClassName)}>
          {initials}
        </span>
      ) : (
        <LayoutGrid aria-hidden className={mergeClassNames("text-white", iconClassName)} />
      )}
    </span>
  );
}
