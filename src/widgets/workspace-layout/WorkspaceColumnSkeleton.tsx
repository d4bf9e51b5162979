import { Plus, Search } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CHAT_HEADER_SEARCH_FIELD_CLASS } from "@/shared/ui/chatStyles";
import { FolderChipsSkeleton } from "@/shared/ui/placeholders/ChipStripSkeleton";
import { SidebarListSkeleton } from "@/shared/ui/placeholders/SidebarListSkeleton";
import { WorkspaceColumn } from "./WorkspaceColumn";

/** What is the same for everybody stands in its place already, so that nothing jumps in. */
export function WorkspaceColumnSkeleton() {
  const { t } = useI18n();
  const top = (
    <div inert>
      <div className="flex h-header items-center gap-2">
        <div className={CHAT_HEADER_SEARCH_FIELD_CLASS}>
          <Search aria-hidden className="size-4" />
          {t("Поиск")}
        </div>
        <Plus aria-hidden className="m-2 size-5 shrink-0 text-muted-foreground" />
      </div>
      <FolderChipsSkeleton className="h-9 items-start px-0" />
    </div>
  );
  return (
    <WorkspaceColumn top={top}>
      <SidebarListSkeleton className="overflow-hidden p-2" />
    </WorkspaceColumn>
  );
}
