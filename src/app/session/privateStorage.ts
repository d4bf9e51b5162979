import { deleteDB } from "idb";
import { readSavedAccounts } from "@/features/accounts/savedAccounts";
import { DRAFT_PREFIXES } from "@/features/accounts/waitingDrafts";
import { forgetWords } from "@/shared/lib/storage/keptWords";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/**
 * The only keys of the browser's storage that outlive a sign-out, whether this page has loaded their modules or not. A
 * star stands for any end or beginning.
 */
const KEPT_KEYS = [
  // Who signs in, and where. The tokens have their own end, and two are locks.
  "accessToken*",
  "refreshTokenSavedAt",
  "refreshAuth",
  "teamTokensRefresh",
  "qlo.accounts.v1",
  "qlo.jurisdiction.v1",
  "qlo.login.country.v1",
  "pendingInviteKey",
  // Needed to take back what the service still sends here.
  "push:fcm:*",
  // How somebody likes this browser to look and work.
  "qlo-theme",
  "qlo.lang.v1",
  "qlo:notifications:*",
  "qlo:scrollEngine",
  "qlo.media-devices.v1",
  "composerRecordMode",
  "qlo.call-hotkeys.v1",
  "ui.lastActiveTeamId",
  "ui.sidebar.activeFolder",
  "ui.sidebar.unreadCollapsed",
  "ui.thread-surface.*",
  "stream-board-view:*",
  "kanban-*",
  "qlo.kanban-*",
  "qlo:emoji-*",
  "*WidthPx",
  "*dismissed",
  // What these hold is kept for each account apart.
  "qlo.onboarding.v1",
  "qlo.hidden-reported.v1",
  "qlo.chat-backgrounds.v1",
  "qlo.billing.pending*",
  // For the search for faults.
  "qlo.auth-journal.v1",
  "__auth_debug",
  "qlo:perf:log",
];

/** Keys that end with the account's id, and stay while that account can be chosen here. */
const ACCOUNT_KEYS = [
  "qlo.recentSurfaces.v1.",
  "qlo.recentStickers.v1.",
  "qlo.reaction-usage.v1.",
  "qlo.newAppsSeen.v1.",
  "qlo.subscription-notice.v1.",
];

/** Whose words have stayed here after his session had ended by itself. */
export const TYPED_WORDS_OWNER_KEY = "qlo:typed-words-of";
const TYPED_KEYS = [
  TYPED_WORDS_OWNER_KEY,
  "qlo-thread-outbox-v1*",
  "qlo-message-changes-v1*",
  ...DRAFT_PREFIXES.map((prefix) => `${prefix}*`),
];
const TYPED_DATABASE = "QLOOutboxFiles";

/** Those of the kept ones that are bound to the region. */
const REGION_KEYS = ["ui.lastActiveTeamId", "push:fcm:*"];

export function removePrivateStorage({ keepsTyped = false } = {}): void {
  const kept = [
    ...KEPT_KEYS,
    ...(keepsTyped ? TYPED_KEYS : []),
    ...readSavedAccounts().accounts.flatMap(({ id }) => ACCOUNT_KEYS.map((key) => key + normalizeWireId(id))),
  ];
  removeKeys((key) => !isNamed(key, kept));
}

export async function removeTypedStorage(): Promise<void> {
  removeKeys((key) => isNamed(key, TYPED_KEYS));
  await Promise.all([forgetWords(), deleteDB(TYPED_DATABASE)]);
}

export function removeRegionStorage(): void {
  try {
    removeKeys((key) => isNamed(key, REGION_KEYS));
  } catch {
    // Without storage there is nothing to remove.
  }
}

const isNamed = (key: string, names: readonly string[]): boolean =>
  names.some((name) => {
    const [start = "", end] = name.split("*");
    return end === undefined ? key === name : key.startsWith(start) && key.endsWith(end);
  });

function removeKeys(isGone: (key: string) => boolean): void {
  for (const key of Object.keys(localStorage).filter(isGone)) localStorage.removeItem(key);
}
