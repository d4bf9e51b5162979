import { useEffect, useEffectEvent } from "react";
import { useThreadData } from "@/features/conversation/threadData";
import { useChatLayoutSize } from "@/features/conversation/threadSurface";
import { useCallRecordingPlayerStore } from "@/features/playback/callRecordingPlayerStore";
import { useSwipeDown } from "@/shared/lib/gestures/useSwipeDown";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useRootMark } from "@/shared/lib/react/useRootMark";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import { CallRecordingPanel } from "./CallRecordingPanel";
import { recordingTitle } from "./callTexts";

interface CallColumnProps {
  onShow?: () => void;
  /** When this appears, the recording leaves its place to it. */
  yieldTo?: unknown;
}

const { closePanel } = useCallRecordingPlayerStore.getState();

/** The recording that is open in this conversation, in the place of the details. */
export default function CallColumn({ onShow, yieldTo }: CallColumnProps) {
  const { t } = useI18n();
  const threadId = useThreadData(({ place }) => place.threadId);
  const session = useCallRecordingPlayerStore((player) =>
    player.panelOpen && player.session?.threadId === threadId ? player.session : null,
  );
  const { isWide } = useChatLayoutSize();
  const isMobile = useIsMobileLayout();
  const isShown = session !== null;
  useRootMark("data-call-overlay", isShown && !isWide && !isMobile);
  const { offset, handlers } = useSwipeDown(closePanel);
  const tellShown = useEffectEvent(() => onShow?.());
  useEffect(() => {
    if (isShown) tellShown();
  }, [isShown]);
  useEffect(() => {
    if (yieldTo) closePanel();
  }, [yieldTo]);

  if (isMobile) {
    return (
      <Sheet open={isShown} onOpenChange={(isOpen) => !isOpen && closePanel()}>
        <SheetContent
          side="bottom"
          showCloseButton={false}
          className="h-[90dvh] gap-0 overflow-hidden rounded-t-2xl bg-card"
          style={offset ? { translate: `0 ${offset}px`, transition: "none" } : undefined}
        >
          <div className="-mb-2 shrink-0 touch-none pt-2 pb-3" {...handlers}>
            <span aria-hidden className="mx-auto block h-1 w-9 rounded-full bg-input" />
          </div>
          <SheetTitle className="sr-only">{recordingTitle(session?.card.startedAt ?? 0)}</SheetTitle>
          <div className="min-h-0 flex-1">
            {session && (
              <CallRecordingPanel key={session.key} session={session} onBack={closePanel} coversChat />
            )}
          </div>
        </SheetContent>
      </Sheet>
    );
  }
  if (!session) return null;
  const panel = (
    <CallRecordingPanel key={session.key} session={session} onBack={closePanel} coversChat={!isWide} />
  );
  return isWide ? (
    <aside
      aria-label={t("Запись звонка")}
      className="h-full w-[calc(var(--threadSidebarWidth)+24px)] min-w-0 shrink-0 p-3 [&~aside]:hidden"
    >
      <div className="h-full overflow-hidden rounded-2xl bg-card shadow-card">{panel}</div>
    </aside>
  ) : (
    <aside
      aria-label={t("Запись звонка")}
      className="absolute inset-y-0 right-0 z-floating w-[364px] max-w-full p-3"
    >
      <div className="h-full overflow-hidden rounded-2xl bg-card shadow-popover">{panel}</div>
    </aside>
  );
}
