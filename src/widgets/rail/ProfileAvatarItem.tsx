import { Avatar } from "@/shared/ui/avatar/Avatar";
import { OnlineAvatar } from "@/shared/ui/avatar/OnlineAvatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { RailBadge } from "./RailBadge";
import { RailTarget, type RailTargetProps } from "./RailTarget";

interface ProfileAvatarItemProps extends RailTargetProps {
  name: string;
  avatarUrl?: string | null;
  unreadCount?: number;
  showPresence?: boolean;
}

/** The viewer, at the head of the rail. */
export function ProfileAvatarItem({
  name,
  avatarUrl,
  unreadCount = 0,
  showPresence = false,
  ...target
}: ProfileAvatarItemProps) {
  return (
    <RailTarget
      {...target}
      className={mergeClassNames(
        "rounded-full ring-2 ring-offset-2 ring-offset-background transition-shadow duration-hover [--under:var(--background)]",
        target.isActive ? "ring-primary" : "ring-primary/25 hover:ring-primary/45",
      )}
    >
      {showPresence ? (
        <OnlineAvatar name={name} avatarUrl={avatarUrl} isOnline className="size-9" />
      ) : (
        <Avatar name={name} src={avatarUrl} className="size-9" />
      )}
      <RailBadge count={unreadCount} />
    </RailTarget>
  );
}
