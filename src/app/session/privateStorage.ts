import { deleteDB } from "idb";

/**
 * Browser storage of the signed-in user whose modules load late or not at all in this page, so that only the keys can
 * be removed. A name that ends in "*" stands for all keys that begin with it.
 */
const PRIVATE_KEYS = [
  "ui.search.recent",
  "qlo.search.recent.v1",
  "qlo:broadcast-recipients",
  "qlo.call-agent-invite.v1.*",
  "qlo:dnd:*",
  "qlo:read-ids-stash:*",
];

const TYPED_KEYS = ["qlo:bridge-drafts", "qlo-thread-outbox-v1*"];
const TYPED_DATABASE = "QLOOutboxFiles";

/** Also bound to the region and its workspaces. */
const REGION_KEYS = [
  "ui.lastActiveTeamId",
  "qlo.pendingCallDeclines",
  "qlo.attachmentDimensions.v1",
  "qlo.search.recent.v1",
  "qlo.large-uploads.v1",
  "push:fcm:meta",
  "push:fcm:token",
  // Written by earlier versions.
  "qlo.chat.unread.v1",
  "qlo.chat.drafts.v1",
  "qlo.forwarding.recents.*",
];
const REGION_TAB_KEYS = ["qlo.ws.delivery.v1"];

export const removePrivateStorage = (): void => removeKeys(localStorage, PRIVATE_KEYS);

export function removeTypedStorage(): Promise<void> {
  // Earlier versions kept the outbox for the tab alone.
  for (const storage of [localStorage, sessionStorage]) removeKeys(storage, TYPED_KEYS);
  return deleteDB(TYPED_DATABASE);
}

export function removeRegionStorage(): void {
  try {
    removeKeys(localStorage, REGION_KEYS);
    removeKeys(sessionStorage, REGION_TAB_KEYS);
  } catch {
    // Without storage there is nothing to remove.
  }
}

function removeKeys(storage: Storage, names: string[]): void {
  for (const key of Object.keys(storage)) {
    if (names.some((name) => (name.endsWith("*") ? key.startsWith(name.slice(0, -1)) : key === name)))
      storage.removeItem(key);
  }
}
