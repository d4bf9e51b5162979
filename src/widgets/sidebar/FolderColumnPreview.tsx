import { GripVertical } from "lucide-react";
import { useTeamFolders } from "@/entities/folders/queries";
import type { SidebarDrag } from "@/features/sidebar-items/dragging";
import { sidebarItemKey } from "@/features/sidebar-items/items";
import { useSidebarItems } from "@/features/sidebar-items/useSidebarItems";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CardRow, hasCards } from "@/widgets/unread-deck/CardRow";
import { UnifiedSidebarRow } from "./UnifiedSidebarRow";

const MAX_ROWS = 7;
const doNothing = () => {};

interface FolderColumnPreviewProps {
  teamId: string;
  column: Extract<SidebarDrag, { type: "folder-column" }>;
  /** Only its name. */
  isFolded: boolean;
}

/** The column of a folder on its way to another place. */
export function FolderColumnPreview({ teamId, column, isFolded }: FolderColumnPreviewProps) {
  const { t } = useI18n();
  const { items } = useSidebarItems(teamId, column.isAll ? null : column.folderId);
  const folder = useTeamFolders(teamId).data?.find(({ id }) => id === column.folderId);
  return (
    <div
      inert
      className="max-h-[min(60vh,32rem)] w-column rotate-[1.2deg] scale-103 overflow-hidden rounded-2xl bg-card shadow-dialog transition duration-spring ease-spring starting:rotate-0 starting:scale-100 motion-reduce:transition-none"
    >
      <p className="flex h-11 items-center gap-1.5 px-2 text-sm">
        <GripVertical aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        <span className="truncate font-semibold">{column.isAll ? t("Все") : folder?.name}</span>
        <span className="text-muted-foreground text-xs">{items.length}</span>
      </p>
      {!isFolded && (
        <div className="flex flex-col gap-0.5 border-t p-2">
          {items.slice(0, MAX_ROWS).map((item) => {
            const row = { item, isActive: false, onOpen: doNothing };
            return hasCards(item) ? (
              <CardRow key={sidebarItemKey(item)} {...row} openChatId={null} />
            ) : (
              <UnifiedSidebarRow key={sidebarItemKey(item)} {...row} />
            );
          })}
        </div>
      )}
      {!isFolded && items.length > MAX_ROWS && (
        <div className="absolute inset-x-0 bottom-0 h-12 bg-linear-to-t from-card to-transparent" />
      )}
    </div>
  );
}
