import { FolderChipStrip } from "@/features/folders/FolderChipStrip";
import { SidebarSearchButton } from "@/widgets/search-panel/SidebarSearch";
import { SidebarCreateMenu } from "./SidebarCreateMenu";

/** Above the card with the list. */
export function SidebarTop({ teamId, hasFolders }: { teamId: string; hasFolders: boolean }) {
  return (
    <>
      <div className="flex h-header items-center gap-2">
        <SidebarSearchButton />
        <SidebarCreateMenu teamId={teamId} />
      </div>
      {hasFolders && <FolderChipStrip teamId={teamId} className="h-9 items-start" />}
    </>
  );
}
