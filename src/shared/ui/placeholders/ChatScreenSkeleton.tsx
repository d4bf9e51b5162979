import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "../mergeClassNames";
import { BOARD_PANEL_CLASS } from "../panes/paneStyles";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";
import { ThreadDrawerSkeleton } from "./ChatPaneSkeleton";
import { ChipStripSkeleton } from "./ChipStripSkeleton";
import { ChatRowsSkeleton } from "./ThreadRowSkeleton";

/** A stream's list of chats, usually with one of them open beside it. */
export function ChatScreenSkeleton({ hasOpenChat = true }: { hasOpenChat?: boolean }) {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка чата")} className="flex h-full overflow-hidden">
      <div className="w-[calc(var(--workspace-column-width)+12px)] shrink-0 pt-2 pr-3 pb-3">
        <div className={mergeClassNames(BOARD_PANEL_CLASS, "h-full")}>
          <ChipStripSkeleton />
          <ChatRowsSkeleton />
        </div>
      </div>
      {hasOpenChat && <ThreadDrawerSkeleton />}
    </SkeletonRegion>
  );
}
