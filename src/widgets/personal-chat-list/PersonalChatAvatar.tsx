import { UsersRound } from "lucide-react";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { OnlineAvatar } from "@/shared/ui/avatar/OnlineAvatar";

interface ShownPerson {
  name: string;
  avatarUrl?: string | null;
  isOnline?: boolean;
}

/** The other one of a chat, or the first two of several. */
export function PersonalChatAvatar({ people: [first, second] }: { people: readonly ShownPerson[] }) {
  if (!first) {
    return (
      <span className="flex size-10 shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground">
        <UsersRound aria-hidden className="size-4" />
      </span>
    );
  }
  if (!second) return <OnlineAvatar {...first} isOnline={first.isOnline ?? false} size="lg" />;
  return (
    <span className="relative size-10 shrink-0">
      <Avatar name={first.name} src={first.avatarUrl} className="absolute top-0 left-0 size-7" />
      <Avatar
        name={second.name}
        src={second.avatarUrl}
        className="absolute right-0 bottom-0 size-6 ring-2 ring-card"
      />
    </span>
  );
}
