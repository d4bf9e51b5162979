import type { ReactNode } from "react";
import { type ThreadCallbacks, ThreadCallbacksProvider } from "@/features/conversation/threadCallbacks";
import { ChatLayoutSizeProvider } from "@/features/conversation/threadSurface";
import { goOnWritingAfterClick } from "@/shared/lib/hotkeys/goOnWriting";
import { useMaxWidthQuery } from "@/shared/lib/platform/mediaQueries";
import { useElementWidthClasses } from "@/shared/lib/react/useElementWidthClasses";
import { useSame } from "@/shared/lib/react/useSame";
import { useDocumentCallbacks } from "@/widgets/documents/useDocumentCallbacks";
import { PinnedPanelProvider } from "@/widgets/timeline/pinnedPanel";
import { MembersPresence } from "./MembersPresence";

/** One conversation on screen; everything that belongs to it stands inside. */
export function ThreadRoot({ children, ...page }: ThreadCallbacks & { children?: ReactNode }) {
  const documents = useDocumentCallbacks();
  return (
    <ThreadCallbacksProvider value={{ ...documents, ...page }}>
      <PinnedPanelProvider>
        <MembersPresence />
        <ThreadRoom>{children}</ThreadRoom>
      </PinnedPanelProvider>
    </ThreadCallbacksProvider>
  );
}

/** From this width of the window on the details stand beside the chat. */
const DETAILS_BESIDE_WIDTH = 1536;

/** Tells its parts how much room they have. */
function ThreadRoom({ children }: { children: ReactNode }) {
  const { ref, isCompact, isMedium, isWide, isNarrow } = useElementWidthClasses();
  const isChatSidebarInline = !useMaxWidthQuery(DETAILS_BESIDE_WIDTH);
  const size = useSame({ isCompact, isMedium, isWide, isNarrow, isChatSidebarInline });
  return (
    <ChatLayoutSizeProvider value={size}>
      <div
        ref={ref}
        onClickCapture={goOnWritingAfterClick}
        className="relative flex h-full min-h-0 min-w-0 flex-1 overflow-x-clip"
      >
        {children}
      </div>
    </ChatLayoutSizeProvider>
  );
}
