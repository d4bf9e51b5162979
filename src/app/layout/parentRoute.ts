import { parsePersonalChatRoute, parseStreamLocation } from "@/shared/lib/routes/parsers";
import { homePath, mePath } from "@/shared/lib/routes/paths";
import { workspaceRouteParams } from "@/shared/lib/routes/workspaceRouteParams";

/** Where Escape leads from an open chat; null on pages that nothing lies under. */
export function parentRouteOnEscape(path: string): string | null {
  const stream = parseStreamLocation(path);
  // The id stands as in the address, encoded already.
  if (stream) return stream.threadId ? `/teams/${stream.streamId}` : null;
  if (parsePersonalChatRoute(path)) return mePath();
  return workspaceRouteParams(path).chatId ? homePath() : null;
}
