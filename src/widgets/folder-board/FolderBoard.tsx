import { FolderOpen, Plus } from "lucide-react";
import { useRef } from "react";
import { useFolderColumns } from "@/features/folders/folderColumns";
import { useFolderDialogRequests } from "@/features/folders/folderDialogRequests";
import { useNewFolder } from "@/features/folders/useNewFolder";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { usePrefersReducedMotion } from "@/shared/lib/platform/mediaQueries";
import { useFlipReorderAnimation } from "@/shared/lib/react/useFlipReorderAnimation";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { FoldersBoardSkeleton } from "@/shared/ui/placeholders/FoldersBoardSkeleton";
import { useSidebarDragStore } from "@/widgets/sidebar/sidebarDragStore";
import { FolderColumn } from "./FolderColumn";

/** The folders of a workspace side by side; the sidebar beside them is the first. */
export function FolderBoard({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const { columns, isLoading } = useFolderColumns(teamId);
  const strip = useRef<HTMLDivElement>(null);
  const isDragging = useSidebarDragStore((state) => state.isDragging);
  const order = columns.map(({ id }) => id).join("|");
  useFlipReorderAnimation(strip, order, !usePrefersReducedMotion() && !isDragging);
  useNewFolder(columns.length, () => strip.current?.scrollTo({ left: strip.current.scrollWidth }));
  const createFolder = () => useFolderDialogRequests.getState().request({ teamId, mode: "create" });

  if (columns.length === 0) {
    return isLoading ? (
      <FoldersBoardSkeleton />
    ) : (
      <div className="flex h-full">
        <EmptyState
          icon={FolderOpen}
          title={t("Папок пока нет")}
          description={t(
            "Разложите чаты по папкам — каждая встанет отдельным столбцом рядом с колонкой чатов.",
          )}
          action={
            <Button variant="outline" size="sm" onClick={createFolder}>
              {t("Создать папку")}
            </Button>
          }
        />
      </div>
    );
  }
  return (
    <div
      ref={strip}
      className="relative flex h-full gap-3 overflow-x-auto overflow-y-hidden overscroll-x-contain pr-3 pb-3"
    >
      {columns.map((folder) => (
        <FolderColumn key={folder.id} teamId={teamId} folder={folder} />
      ))}
      <div data-testid="chats-folder-add-column" className="w-column shrink-0 pt-10">
        <button
          type="button"
          onClick={createFolder}
          className="flex h-14 w-full items-center justify-center gap-2 rounded-2xl border border-input border-dashed font-medium text-muted-foreground text-sm outline-none transition-colors duration-hover hover:bg-accent hover:text-foreground focus-visible:focus-ring"
        >
          <Plus aria-hidden className="size-4" />
          {t("Новая папка")}
        </button>
      </div>
    </div>
  );
}
