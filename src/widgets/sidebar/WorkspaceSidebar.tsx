import type { ReactNode } from "react";

export interface WorkspaceSidebarProps {
  /** The active workspace without it. */
  teamId?: string | null;
  /** Told after every navigation from here. With it the sidebar stands in a drawer. */
  onNavigate?: () => void;
  searchSlot?: (search: {
    autoFocus: boolean;
    onRequestClose: () => void;
    placement: "header" | "inline";
  }) => ReactNode;
  /** Stands in for the list while somebody searches. */
  searchResultsSlot?: ReactNode;
  foldersSlot?: ReactNode;
  /** Without a ground of its own. */
  chromeless?: boolean;
  /** Where the frame wants the search field and the folders, if not here. */
  chromeHeaderHost?: HTMLElement | null;
  chromeFoldersHost?: HTMLElement | null;
  /** Beside a board of folders it is the first column. */
  boardMode?: boolean;
}

export function WorkspaceSidebar(_props: WorkspaceSidebarProps): ReactNode {
  throw new Error("not built yet");
}
