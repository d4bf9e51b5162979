import { UsersRound } from "lucide-react";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { OnlineAvatar } from "@/shared/ui/avatar/OnlineAvatar";

interface ShownPerson {
  name: string;
  avatarUrl?: string | null;
  isOnline?: boolean;
}

const SIZES = {
  md: { box: "size-8", first: "size-5.5 text-[9px]", second: "size-5 text-[9px]" },
  lg: { box: "size-10", first: "size-7", second: "size-6" },
};

interface PersonalChatAvatarProps {
  people: readonly ShownPerson[];
  size?: keyof typeof SIZES;
}

/** The other one of a chat, or the first two of several. */
export function PersonalChatAvatar({ people: [first, second], size = "lg" }: PersonalChatAvatarProps) {
  const look = SIZES[size];
  if (!first) {
    return (
      <span
        className={`flex ${look.box} shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground`}
      >
        <UsersRound aria-hidden className="size-4" />
      </span>
    );
  }
  if (!second) return <OnlineAvatar {...first} isOnline={first.isOnline ?? false} size={size} />;
  return (
    <span className={`relative ${look.box} shrink-0`}>
      <Avatar name={first.name} src={first.avatarUrl} className={`absolute top-0 left-0 ${look.first}`} />
      <Avatar
        name={second.name}
        src={second.avatarUrl}
        className={`absolute right-0 bottom-0 ring-2 ring-(--under,var(--card)) ${look.second}`}
      />
    </span>
  );
}
