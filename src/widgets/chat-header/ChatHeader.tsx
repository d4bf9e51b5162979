import { Bot, Users } from "lucide-react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { useOnboardingAnchorRef } from "@/entities/onboarding/anchors";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import { useUserPresenceSubscription } from "@/entities/users/realtime";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import type { MemberId } from "@/shared/lib/wire/ids";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { SystemChatAvatar } from "@/shared/ui/avatar/SystemChatAvatar";
import { HeaderTitleSkeleton } from "@/shared/ui/placeholders/ChatHeaderSkeleton";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { ChatPaneHeader, type PaneWindowProps } from "./ChatPaneHeader";
import type { ChatHeaderModel, HeaderChat } from "./chatHeaderModel";
import { useChatHeaderModel } from "./useChatHeaderModel";

interface ChatHeaderProps extends Omit<PaneWindowProps, "onBack" | "backLabel" | "closeLabel"> {
  teamId: string;
  /** Null while it loads. */
  chat: HeaderChat | null;
  currentUserId: MemberId | null;
  onClose: () => void;
  onOpenDetails?: () => void;
  /** Stands for a group without a photo. */
  groupAvatar?: ReactNode;
  resource?: ThreadResource;
  /** Not in chats of the workspace, whose details have them. */
  actions?: ReactNode;
  searchSlot?: ReactNode;
  callSlot?: ReactNode;
}

export function ChatHeader({
  teamId,
  chat,
  currentUserId,
  onOpenDetails,
  groupAvatar,
  resource,
  actions,
  searchSlot,
  callSlot,
  ...pane
}: ChatHeaderProps) {
  const model = useChatHeaderModel(chat, currentUserId, { resource });
  const titleRef = useOnboardingAnchorRef("chat-header-title");
  useUserPresenceSubscription(teamId, model?.counterpartUser?.id);
  const onBack = pane.onClose;
  if (!model) return <ChatPaneHeader {...pane} onBack={onBack} identity={<HeaderTitleSkeleton />} />;
  return (
    <ChatPaneHeader
      {...pane}
      onBack={onBack}
      avatar={
        model.kind === "group" && !model.avatarUrl && groupAvatar ? (
          groupAvatar
        ) : (
          <ChatHeaderAvatar model={model} size={pane.showBackButton ? "md" : "sm"} />
        )
      }
      title={
        <span ref={titleRef} title={model.title}>
          {model.title}
        </span>
      }
      subtitle={model.subtitle === undefined ? <SkeletonLine size="xs" className="w-16" /> : model.subtitle}
      onOpenDetails={onOpenDetails}
      actions={
        <>
          {searchSlot}
          {resource !== "chat" && actions}
        </>
      }
      callSlot={callSlot}
    />
  );
}

function ChatHeaderAvatar({ model, size }: { model: ChatHeaderModel; size: "sm" | "md" }) {
  const { kind, title, avatarUrl, counterpartUser } = model;
  const memberAvatarUrl = useStore(
    teamMembersStore,
    (state) => selectTeamMember(state, counterpartUser?.id)?.avatarUrl,
  );
  if (kind === "system") return <SystemChatAvatar label={title} size={size} />;
  if (counterpartUser) {
    const { id, name } = counterpartUser;
    return <PresenceAvatar userId={id} name={name} avatarUrl={avatarUrl ?? memberAvatarUrl} size={size} />;
  }
  if (avatarUrl) return <Avatar src={avatarUrl} name={title} size={size} />;
  const Icon = kind === "dm-agent" ? Bot : Users;
  return (
    <span
      className={`flex ${size === "sm" ? "size-7" : "size-8"} shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground`}
    >
      <Icon aria-hidden className="size-4" />
    </span>
  );
}
