import type { SidebarItem } from "./items";

export interface SidebarItems {
  /** In the order in which they are shown. */
  items: SidebarItem[];
  isFolderActive: boolean;
  /** Whether this workspace has folders at all. */
  isAvailable: boolean;
  isLoading: boolean;
  isError: boolean;
  /** The service could not reach everything yet. */
  isPartial: boolean;
  retry(): void;
}

/** Without `folder` the one that the viewer has chosen; null is the list of everything. */
export function useSidebarItems(_teamId: string | null | undefined, _folder?: string | null): SidebarItems {
  throw new Error("not built yet");
}
