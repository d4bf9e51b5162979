import type { ReactNode } from "react";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { ChatListSkeleton } from "@/shared/ui/placeholders/BoardSkeleton";
import { ThreadDrawerSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { ChatScreenSkeleton } from "@/shared/ui/placeholders/ChatScreenSkeleton";
import { BoardTableSkeleton } from "@/widgets/board/BoardTableSkeleton";
import { StreamHeaderSkeleton } from "./StreamHeaderSkeleton";

interface StreamPageSkeletonProps {
  hasOpenChat: boolean;
  /** On wide screens, in place of the table. */
  children?: ReactNode;
}

/** A stream's page before it is known what the viewer may see of it. */
export function StreamPageSkeleton(props: StreamPageSkeletonProps) {
  const isMobile = useIsMobileLayout();
  const { hasOpenChat } = props;
  if (isMobile && hasOpenChat) return <ThreadDrawerSkeleton showBackButton />;
  const chats = <StreamChatsSkeleton {...props} />;
  return hasOpenChat ? <ChatScreenSkeleton>{chats}</ChatScreenSkeleton> : chats;
}

/** The same without the open chat. */
export function StreamChatsSkeleton({ hasOpenChat, children }: StreamPageSkeletonProps) {
  const isMobile = useIsMobileLayout();
  return (
    <div className="flex h-full min-w-0 flex-col">
      <StreamHeaderSkeleton isMobile={isMobile} isFolded={hasOpenChat} />
      <div className="min-h-0 flex-1">
        {isMobile ? (
          <ChatListSkeleton />
        ) : (
          children || (
            <div className="h-full pr-3 pb-3">
              <BoardTableSkeleton />
            </div>
          )
        )}
      </div>
    </div>
  );
}
