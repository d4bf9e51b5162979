/*
 * Picks the small picture that stands for a recent place. The checks run from the most special to
 * the most general, and an icon by kind is the last resort.
 */
import { type LucideIcon, MessageSquare, Network, Waypoints } from "lucide-react";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { SystemChatAvatar } from "@/shared/ui/avatar/SystemChatAvatar";
import type { ResolvedRecentSurface } from "./useResolvedRecentSurfaces";

/**
 * Apps and chats have no entry, as they have returned before the lookup.
 */
const KIND_ICONS: Record<"stream" | "thread" | "bridge", LucideIcon> = {
  stream: Waypoints,
  thread: MessageSquare,
  bridge: Network,
};

export function RecentSurfaceIcon({ item, title }: { item: ResolvedRecentSurface; title: string }) {
  const { kind, id, avatarUrl, isSystemChat } = item;
  if (kind === "app") {
    return (
      <AppAvatar
        appId={id}
        avatarUrl={avatarUrl}
        fallbackName={title}
        className="size-5 rounded-sm"
        iconClassName="text-[9px]"
      />
    );
  }
  if (isSystemChat) return <SystemChatAvatar label={title} size="sm" className="size-5 [&_svg]:size-3" />;
  // A chat gets an avatar even without a picture, a stream or bridge only with one, and a thread
  // keeps its icon in either case.
  if (kind === "chat" || (avatarUrl && kind !== "thread"))
    return <Avatar name={title} src={avatarUrl} size="xs" />;
  const Icon = KIND_ICONS[kind];
  return (
    <span className="flex size-5 shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground">
      <Icon aria-hidden className="size-3" />
    </span>
  );
}
