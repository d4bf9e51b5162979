import { type ReactNode, useEffect } from "react";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import { isChatThread } from "@/entities/threads/kinds";
import { toggleThreadDetails, useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { useThreadData } from "@/features/conversation/threadData";
import { useChatLayoutSize, useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { useAppHotkey } from "@/shared/lib/hotkeys/useHotkey";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useHasBeen } from "@/shared/lib/react/useHasBeen";
import { detailsLayout, haveRoomBeside } from "./detailsLayout";
import { ThreadDetailsSkeleton } from "./ThreadDetailsSkeleton";
import { useDetailsMemory } from "./useDetailsMemory";

const DetailsList = lazyAfterStart(
  () => import("./DetailsList"),
  () => <Bones />,
);
const DetailsOverlay = lazyAfterStart(() => import("./DetailsOverlay"));
const DetailsSheet = lazyAfterStart(() => import("./DetailsSheet"));

const close = () => useThreadSurfaceStore.getState().setSidebarOpen(false);

/**
 * All about the open conversation: a column beside it, or over it where there is no room. `menu` holds what one can do
 * with the chat as a whole.
 */
export function ThreadDetailsPanel({ menu }: { menu: ReactNode }) {
  const { t } = useI18n();
  const { id: threadId } = useThreadData(({ about }) => about);
  const isMessagesLoading = useThreadData(({ about, messages }) => about.isLoading || messages.isLoading);
  const { surface, detailsInlineByContainer } = useThreadSurfaceContext();
  const isMobile = useIsMobileLayout();
  const detailsPinned = useThreadSurfaceStore((state) => state.detailsPinned);
  const place = { ...useChatLayoutSize(), surface, detailsInlineByContainer, detailsPinned, isMobile };

  const ownContext = detailsInlineByContainer ? "peek" : "focus";
  const isOpen = useDetailsMemory({
    context: surface === "chat" && !isMobile ? ownContext : null,
    threadId,
    hasRoom: haveRoomBeside(place),
    isMobile,
  });
  useAppHotkey("thread.toggleDetails", toggleThreadDetails, { enabled: !isMobile, inComposer: true });
  const layout = detailsLayout({ ...place, isOpen });
  const coversMessages = layout === "overlay" || layout === "sheet";
  const hasCovered = useHasBeen(coversMessages && isOpen);
  useEffect(() => {
    if (!coversMessages || !isOpen) return;
    // The message that they lead to would stand under them.
    return useMessageJumpStore.subscribe(({ request }) => request && close());
  }, [coversMessages, isOpen]);

  if (layout === "column") {
    return (
      <aside
        aria-label={t("Детали чата")}
        className="h-full w-[calc(var(--threadSidebarWidth)+24px)] min-w-0 shrink p-3"
      >
        <div className="h-full overflow-hidden rounded-2xl bg-card shadow-card">
          {isMessagesLoading ? <Bones /> : <DetailsList menu={menu} />}
        </div>
      </aside>
    );
  }
  if (!coversMessages || !hasCovered) return null;
  return layout === "sheet" ? (
    <DetailsSheet isOpen={isOpen} onClose={close} menu={menu}>
      {!isMessagesLoading && <DetailsList />}
    </DetailsSheet>
  ) : (
    <DetailsOverlay isOpen={isOpen} onClose={close}>
      {!isMessagesLoading && <DetailsList menu={menu} onClose={close} />}
    </DetailsOverlay>
  );
}

function Bones() {
  const thread = useThreadData(({ about }) => about);
  return <ThreadDetailsSkeleton variant={isChatThread(thread) ? "chat" : "stream"} />;
}
