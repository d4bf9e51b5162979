/*
 * Puts the folders side by side as full-width pages that snap while scrolling, under a strip of
 * their names. The active folder's index goes into useSnapPager, and a page reached by swiping
 * comes back through show, which stores it as the team's active folder. Pages are drawn by the
 * caller through renderPage.
 */
import type { ReactNode } from "react";
import { useFolderFilter } from "@/entities/folders/folderFilter";
import { useActiveFolderStore } from "@/entities/folders/store";
import { FolderChipStrip } from "@/features/folders/FolderChipStrip";
import { useRootMark } from "@/shared/lib/react/useRootMark";
import { useSnapPager } from "./useSnapPager";

interface FolderPagerProps {
  teamId: string | null;
  renderPage: (folderId: string | null) => ReactNode;
}

/** A page for each folder: a swipe leads to the one beside it, a tap on a folder's name to that one. */
export function FolderPager({ teamId, renderPage }: FolderPagerProps) {
  useRootMark("data-swipes-folders");
  const { chips, activeFolderId } = useFolderFilter(teamId);
  // An active folder without a chip gives -1, which is raised to 0, so the first page is shown.
  const activeIndex = Math.max(
    0,
    chips.findIndex(({ id }) => id === activeFolderId),
  );
  // Without a team there is nothing to store the choice under. The folder id null stands for the
  // list of everything.
  const show = (index: number) => {
    if (teamId) useActiveFolderStore.getState().setActiveFolder(teamId, chips[index]?.id ?? null);
  };
  const { scrollerRef, handleScroll, handleGrab } = useSnapPager({
    activeIndex,
    pageCount: chips.length,
    onIndexChange: show,
  });
  // Each folder keeps a full-width box, so a page's offset stays its index times the width, but
  // only the active page and its neighbours are filled: at index 2 of 5 these are 1, 2 and 3.
  // Neighbours are visible during a swipe yet inert, so focus can't move into them.
  return (
    <>
      {teamId && <FolderChipStrip teamId={teamId} className="h-10 px-3" />}
      <div
        ref={scrollerRef}
        onScroll={handleScroll}
        onTouchMove={handleGrab}
        onWheel={handleGrab}
        className="flex min-h-0 flex-1 snap-x snap-mandatory overflow-x-auto [scrollbar-width:none]"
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
