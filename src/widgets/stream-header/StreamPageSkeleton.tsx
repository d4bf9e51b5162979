import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { HeaderTitleSkeleton } from "@/shared/ui/placeholders/ChatHeaderSkeleton";
import { ThreadDrawerSkeleton } from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { ChatScreenSkeleton } from "@/shared/ui/placeholders/ChatScreenSkeleton";
import { ChatRowsSkeleton } from "@/shared/ui/placeholders/ThreadRowSkeleton";

/** A stream's page before it is known what the viewer may see of it. */
export function StreamPageSkeleton({ hasOpenChat }: { hasOpenChat: boolean }) {
  const isMobile = useIsMobileLayout();
  if (isMobile && hasOpenChat) return <ThreadDrawerSkeleton showBackButton />;
  return (
    <div className="flex h-full min-w-0 flex-col">
      <div
        className={isMobile ? "flex h-12 items-center ps-12" : "flex h-header items-center justify-center"}
      >
        <HeaderTitleSkeleton />
      </div>
      <div className="min-h-0 flex-1">
        {isMobile ? <ChatRowsSkeleton /> : <ChatScreenSkeleton hasOpenChat={hasOpenChat} />}
      </div>
    </div>
  );
}
