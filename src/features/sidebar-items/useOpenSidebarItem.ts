import type { SidebarItem } from "./items";

/** `subId` is a topic of a bridge or a chat of a stream. */
export type OpenSidebarItem = (item: SidebarItem, subId?: string) => void;

/** `afterOpen` runs after everything that was opened; a drawer closes itself by it. */
export function useOpenSidebarItem(
  _teamId: string | null | undefined,
  _afterOpen?: () => void,
): OpenSidebarItem {
  throw new Error("not built yet");
}
