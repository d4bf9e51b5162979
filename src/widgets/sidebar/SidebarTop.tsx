import { FolderChipStrip } from "@/features/folders/FolderChipStrip";
import { SidebarCreateMenu } from "./SidebarCreateMenu";

/** Above the card with the list. */
export function SidebarTop({ teamId }: { teamId: string }) {
  return (
    <>
      <div className="flex h-header items-center justify-end">
        <SidebarCreateMenu teamId={teamId} />
      </div>
      <FolderChipStrip teamId={teamId} className="h-9 items-start" />
    </>
  );
}
