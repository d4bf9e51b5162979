import { useMemo } from "react";
import { useTeamFolders } from "@/entities/folders/queries";
import { isAllFolder, type SidebarFolder } from "@/entities/folders/records";

interface FolderColumns {
  /** Shown by the sidebar. Null: the service has no folder for everything, which stands there then. */
  first: SidebarFolder | null;
  /** Side by side next to it. */
  columns: readonly SidebarFolder[];
}

/** The folders as the home page shows them, in their order. */
export function splitFolderColumns(folders: readonly SidebarFolder[]): FolderColumns {
  const [first = null, ...columns] = folders;
  return folders.some(isAllFolder) ? { first, columns } : { first: null, columns: folders };
}

export function useFolderColumns(teamId: string | null): FolderColumns & { isLoading: boolean } {
  const { data, isLoading } = useTeamFolders(teamId);
  return useMemo(() => ({ ...splitFolderColumns(data ?? []), isLoading }), [data, isLoading]);
}

/** Whose conversations the sidebar lists there; null is the list of everything. */
export const boardFolderIdOf = ({ first }: FolderColumns): string | null =>
  first && !isAllFolder(first) ? first.id : null;
