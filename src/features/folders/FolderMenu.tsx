import { Pencil, Trash2 } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ContextMenuItem } from "@/shared/ui/ContextMenu";
import { PlacedMenu } from "@/shared/ui/PlacedMenu";
import type { MenuPlace } from "@/shared/ui/useMenuPlace";
import { useFolderDialogRequests } from "./folderDialogRequests";

interface FolderMenuProps extends MenuPlace {
  teamId: string;
  folderId: string;
  name: string;
}

export default function FolderMenu({ teamId, folderId, name, ...place }: FolderMenuProps) {
  const { t } = useI18n();
  const { request } = useFolderDialogRequests.getState();
  return (
    <PlacedMenu {...place} className="min-w-50">
      <ContextMenuItem onClick={() => request({ teamId, mode: "rename", folderId, name })}>
        <Pencil aria-hidden />
        {t("Переименовать папку")}
      </ContextMenuItem>
      <ContextMenuItem
        variant="destructive"
        onClick={() => request({ teamId, mode: "delete", folderId, name })}
      >
        <Trash2 aria-hidden />
        {t("Удалить папку")}
      </ContextMenuItem>
    </PlacedMenu>
  );
}
