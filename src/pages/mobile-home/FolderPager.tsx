import type { ReactNode } from "react";
import { useFolderFilter } from "@/entities/folders/folderFilter";
import { useActiveFolderStore } from "@/entities/folders/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { wireIdsEqual } from "@/shared/lib/wire/wireId";
import { Chip } from "@/shared/ui/pickers/Chip";
import { useSnapPager } from "./useSnapPager";

interface FolderPagerProps {
  teamId: string | null;
  renderPage: (folderId: string | null) => ReactNode;
}

/** A page for each folder: a swipe leads to the one beside it, a tap on a folder's name to that one. */
export function FolderPager({ teamId, renderPage }: FolderPagerProps) {
  const { t } = useI18n();
  const { chips, activeFolderId } = useFolderFilter(teamId);
  const activeIndex = Math.max(
    0,
    chips.findIndex(({ id }) => id === activeFolderId || wireIdsEqual(id, activeFolderId)),
  );
  const show = (index: number) => {
    if (teamId) useActiveFolderStore.getState().setActiveFolder(teamId, chips[index]?.id ?? null);
  };
  const { scrollerRef, handleScroll } = useSnapPager({
    activeIndex,
    pageCount: chips.length,
    onIndexChange: show,
  });
  if (chips.length <= 1) return <div className="min-h-0 flex-1">{renderPage(null)}</div>;
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, this leads to lists */}
      <div
        role="group"
        aria-label={t("Папки")}
        className="flex h-10 shrink-0 items-center gap-1.5 overflow-x-auto px-3 [scrollbar-width:none]"
      >
        {chips.map((chip, index) => (
          <Chip
            key={chip.id ?? "all"}
            label={chip.label}
            count={chip.count}
            isCountLoading={chip.isCountLoading}
            unreadCount={chip.unreadCount}
            isActive={index === activeIndex}
            onSelect={() => show(index)}
            // The row is the target, also above and below the pill.
            className="before:absolute before:-inset-x-0.5 before:-inset-y-2.5"
          />
        ))}
      </div>
      <div
        ref={scrollerRef}
        onScroll={handleScroll}
        className="flex min-h-0 flex-1 snap-x snap-mandatory overflow-x-auto overscroll-x-contain [scrollbar-width:none]"
      >
        {chips.map(({ id }, index) => (
          <div
            key={id ?? "all"}
            aria-hidden={index !== activeIndex}
            inert={index !== activeIndex}
            className="h-full w-full shrink-0 snap-start snap-always"
          >
            {Math.abs(index - activeIndex) <= 1 && renderPage(id)}
          </div>
        ))}
      </div>
    </>
  );
}
