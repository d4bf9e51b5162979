import { useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { threadMessagesCache } from "@/entities/message-pages/cache";
import { readLastActiveTeamId, useTeamsStore } from "@/entities/teams/store";
import { subscribeDesktopNotificationClick } from "@/shared/lib/desktop/bridge";
import { leadToMainWindow } from "@/shared/lib/detachedWindow/leadToMainWindow";
import { requestAddressOpen, requestPathOpen } from "@/shared/lib/routes/appNavigationStore";
import { readPageAddress } from "@/shared/lib/routes/pageAddress";
import { parseThreadRoute } from "@/shared/lib/routes/parsers";
import { isAppPath } from "@/shared/lib/safeUrl";
import { asRecord } from "@/shared/lib/wire/fields";
import { asTeamId } from "@/shared/lib/wire/ids";

/** Follows a click on a notification that was not this page's own, but the desktop host's or the push worker's. */
export function useNotificationClicks(): void {
  const client = useQueryClient();
  useEffect(
    () =>
      subscribeDesktopNotificationClick((url) => {
        if (isAppPath(url)) requestAddressOpen(url);
      }),
    [],
  );
  useEffect(() => {
    const worker = navigator.serviceWorker;
    const follow = ({ data }: MessageEvent) => {
      const url = readPushNavigation(data);
      if (!url) return;
      const thread = parseThreadRoute(url);
      const teamId = thread?.teamId ?? useTeamsStore.getState().activeWorkspaceId ?? readLastActiveTeamId();
      // While no page was open the cache has missed the message.
      if (thread && teamId) {
        threadMessagesCache.removeUnwatchedThread(client, {
          teamId: asTeamId(teamId),
          threadId: thread.threadId,
        });
      }
      const place = readPageAddress(url);
      // A window of its own would ask for it in its own workspace, and the push may be about another.
      if (!leadToMainWindow(place.path, place.teamId)) requestPathOpen(place.path, place.teamId);
    };
    worker?.addEventListener("message", follow);
    return () => worker?.removeEventListener("message", follow);
  }, [client]);
}

/** The path that the push worker wants to see opened, with the message of which it has told: see `useNoticeJump`. */
export function readPushNavigation(data: unknown): string | null {
  const { type, url, messageId } = asRecord(data) ?? {};
  if (type !== "qlo:push-navigate" || !isAppPath(url)) return null;
  if (messageId !== null && typeof messageId !== "string") return null;
  return messageId && !url.includes("#") ? `${url}#new-${messageId}` : url;
}
