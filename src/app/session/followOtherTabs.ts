import { authDebugLog } from "@/shared/lib/diagnostics/authJournal";
import { cancelQueryPersistence } from "@/shared/lib/query/persister";
import { clearDeliveryCursors } from "@/shared/lib/realtime/deliveryCursors";
import { handleAuthExpired } from "@/shared/lib/session/authExpired";
import { subscribeTokenSync } from "@/shared/lib/session/tokenSync";
import { dropPendingDebouncedWrites } from "@/shared/lib/storage/debouncedJsonStorage";
import { removePrivateStorage, removeRegionStorage } from "./privateStorage";

/** What another tab does with the session holds for this one too. */
export function followOtherTabs(): () => void {
  return subscribeTokenSync((message) => {
    authDebugLog("TOKEN_MESSAGE_RECEIVED", { type: message.type });
    switch (message.type) {
      case "SIGN_OUT": {
        const source = message.isExpired ? "broadcast:expired" : "broadcast:sign_out";
        authDebugLog("HANDLE_AUTH_EXPIRED_TRIGGER", { source });
        void handleAuthExpired(source);
        return;
      }
      case "JURISDICTION_SWITCHED":
        removePrivateStorage({ keepsTyped: true });
        removeRegionStorage();
        reloadForOtherSession("jurisdiction_switched_other_tab");
        return;
      case "SIGN_IN":
        reloadForOtherSession("sign_in_other_tab");
    }
  });
}

let isReloading = false;

function reloadForOtherSession(reason: string): void {
  if (isReloading) {
    authDebugLog("SESSION_CHANGED_RELOAD_IGNORED", { reason: "already_scheduled" });
    return;
  }
  isReloading = true;
  // Leaving the page would write them, into the storage of somebody else by now.
  cancelQueryPersistence();
  dropPendingDebouncedWrites();
  clearDeliveryCursors();
  authDebugLog("SESSION_CHANGED_RELOAD", { reason });
  // Nobody may choose to stay: what is stored belongs to another session by now.
  window.addEventListener("beforeunload", (event) => event.stopImmediatePropagation(), { capture: true });
  location.reload();
}
