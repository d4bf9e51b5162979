/*
 * Frames the attributes of a bridge as a bottom sheet on the mobile layout and as an aside
 * elsewhere. The shared panel store says which bridge is meant, and a null id means closed. The
 * close button, the sheet's own dismissal and the swipe down all end in the store's `close`, so no
 * open flag is kept here.
 */
import { X } from "lucide-react";
import { useBridgePanelStore } from "@/entities/bridges/stores";
import { useSwipeDown } from "@/shared/lib/gestures/useSwipeDown";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { DETAILS_BUTTON_CLASS } from "@/widgets/thread-details/detailsStyles";
import { BridgeAttributes, type OpenDialog } from "./BridgeAttributes";

/**
 * Taken from the store once, when the module loads, so it is the same function on each render and
 * needs no subscription.
 */
const { close } = useBridgePanelStore.getState();

/** All about a bridge, beside its dialogs; where there is no room it covers them. `dialog`: the open one. */
export default function BridgeAttributesPanel({ dialog }: { dialog: OpenDialog | null }) {
  const { t } = useI18n();
  const bridgeId = useBridgePanelStore((panel) => panel.bridgeId);
  const isMobile = useIsMobileLayout();
  // While the sheet is dragged, `offset` shifts it: 40 gives a translate of `0 40px`, with the
  // transition off so that it doesn't lag behind the finger. At 0 the style is left out. The
  // handlers sit on the top strip only, so a drag in the content can still scroll it.
  const { offset, handlers } = useSwipeDown(close);
  const title = t("Атрибуты моста");
  // The key mounts the content anew for another bridge, so that edits and errors of one don't show
  // up at the next.
  const content = bridgeId && <BridgeAttributes key={bridgeId} bridgeId={bridgeId} dialog={dialog} />;
  // The sheet is rendered even without a bridge and learns of it through `open`; the aside below
  // is simply dropped.
  if (isMobile) {
    return (
      <Sheet open={bridgeId !== null} onOpenChange={(isOpen) => !isOpen && close()}>
        <SheetContent
          side="bottom"
          showCloseButton={false}
          className="h-[90dvh] gap-0 overflow-hidden rounded-t-2xl bg-card"
          style={offset ? { translate: `0 ${offset}px`, transition: "none" } : undefined}
        >
          <div className="shrink-0 touch-none" {...handlers}>
            <span aria-hidden className="mx-auto mt-2 block h-1 w-9 rounded-full bg-input" />
          </div>
          <SheetTitle className="sr-only">{title}</SheetTitle>
          <TooltipIconButton
            tooltip={t("Закрыть")}
            className={`${DETAILS_BUTTON_CLASS} absolute top-2 right-2 z-sticky`}
            onClick={close}
          >
            <X aria-hidden />
          </TooltipIconButton>
          <div className="min-h-0 flex-1">{content}</div>
        </SheetContent>
      </Sheet>
    );
  }
  if (!content) return null;
  return (
    <aside
      aria-label={title}
      className="absolute inset-y-0 right-0 z-floating w-[364px] max-w-full p-3 @min-[900px]:static @min-[900px]:w-[calc(var(--threadSidebarWidth)+24px)] @min-[900px]:shrink-0"
    >
      <div className="relative h-full overflow-hidden rounded-2xl bg-card shadow-popover @min-[900px]:shadow-card">
        <TooltipIconButton
          tooltip={t("Закрыть детали")}
          className={`${DETAILS_BUTTON_CLASS} absolute top-2 right-2 z-sticky`}
          onClick={close}
        >
          <X aria-hidden />
        </TooltipIconButton>
        {content}
      </div>
    </aside>
  );
}
