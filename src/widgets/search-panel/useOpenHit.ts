import { useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { isMessageGone } from "@/entities/messages/goneMessages";
import { useMessageJumpStore } from "@/entities/threads/jumpStore";
import { useOpenInstallation } from "@/features/apps-opening/openInstallation";
import { addRecentSearch } from "@/features/search/recentSearches";
import type { SearchHit } from "@/features/search/records";
import { useUserCardActions } from "@/features/user-card/userCardActions";
import { goOnWriting } from "@/shared/lib/hotkeys/goOnWriting";

/** Whoever opens a chat is going to write there, and a composer takes the focus from no other field. */
function leaveSearchField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  goOnWriting();
}

/** Leads to what was found, and remembers the query that did. */
export function useOpenHit(query: string) {
  const navigate = useNavigate();
  const { pathname, hash } = useLocation();
  const { openChat } = useUserCardActions();
  const openInstallation = useOpenInstallation();
  const [pendingKey, setPendingKey] = useState<string | null>(null);

  const canOpen = (hit: SearchHit) =>
    (hit.path !== null && !isMessageGone(hit.messageId ?? "")) ||
    (hit.kind === "person" && hit.canStartChat && openChat !== undefined);
  const isActive = (hit: SearchHit) => hit.path === pathname + hash;

  const open = async (hit: SearchHit) => {
    if (!canOpen(hit) || pendingKey) return;
    addRecentSearch(query);
    // An app opens beside what is shown, or not at all.
    if (hit.kind === "app") {
      setPendingKey(hit.key);
      if (await openInstallation(hit.appId)) leaveSearchField();
      setPendingKey(null);
      return;
    }
    leaveSearchField();
    if (hit.path) {
      // The address changes nothing when it is there already, but the message may be far out of sight.
      if (isActive(hit) && hit.threadId && hit.messageId) {
        useMessageJumpStore.getState().requestJump(hit.threadId, hit.messageId);
      } else {
        await navigate(hit.path);
      }
    } else if (hit.kind === "person") {
      setPendingKey(hit.key);
      await openChat?.(hit.userId, hit.title);
      setPendingKey(null);
    }
  };
  return { open, canOpen, isActive, pendingKey };
}
