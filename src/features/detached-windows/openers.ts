import { activeTeam } from "@/entities/teams/useTeamMutation";
import type { DetachedWindowKind } from "@/shared/lib/desktop/contract";
import { openDetachedWindow } from "@/shared/lib/detachedWindow/detachedWindow";
import { toPageAddress } from "@/shared/lib/routes/pageAddress";
import {
  bridgePath,
  chatPath,
  installedAppPath,
  streamChatPath,
  streamPath,
} from "@/shared/lib/routes/paths";

/** What can stand in a window of its own. */
export interface WindowSurface {
  kind: DetachedWindowKind;
  id: string;
  /** Of a thread. */
  streamId?: string;
}

/** Where it is found, in either window. */
export function surfacePath({ kind, id, streamId }: WindowSurface): string {
  switch (kind) {
    case "stream":
      return streamPath(id);
    case "chat":
      return chatPath(id);
    case "thread":
      return streamId ? streamChatPath(streamId, id) : "/";
    case "app":
      return installedAppPath(id);
    case "bridge":
      return bridgePath(id);
    case "agent":
      // Opened by `openAgentApp`; it never comes back as a page.
      return "/";
  }
}

/** Opens its window or brings it forward. False when the browser has blocked it. */
export const openInWindow = (surface: WindowSurface): boolean =>
  openDetachedWindow({ ...surface, url: toPageAddress(surfacePath(surface), activeTeam()) });
