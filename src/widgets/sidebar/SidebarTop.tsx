import { FolderChipStrip } from "@/features/folders/FolderChipStrip";
import { SidebarSearchButton } from "@/widgets/search-panel/SidebarSearch";
import { SidebarCreateMenu } from "./SidebarCreateMenu";

interface SidebarTopProps {
  teamId: string;
  hasFolders: boolean;
  /** The list is the first of the columns of folders. */
  isBoard: boolean;
}

/** Above the card with the list. */
export function SidebarTop({ teamId, hasFolders, isBoard }: SidebarTopProps) {
  return (
    <>
      <div className="flex h-header items-center gap-2">
        <SidebarSearchButton teamId={teamId} />
        <SidebarCreateMenu teamId={teamId} />
      </div>
      {hasFolders && (
        <FolderChipStrip
          teamId={teamId}
          isBoard={isBoard}
          className="-mx-1 -mt-1 h-10 scroll-px-1 items-start px-1 pt-1"
        />
      )}
    </>
  );
}
