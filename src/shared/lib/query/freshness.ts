import type { StaleTier } from "./tiers";

/** Whether the data is looked at again when the page wakes. */
type LifecycleResync = "always" | "long_sleep_only" | "never";

interface FreshnessEntry {
  staleTier: StaleTier;
  resyncOnLifecycle: LifecycleResync;
}

/** Every kind of server data: the first element of its query key. `freshnessSources` says what refreshes it. */
const KINDS: [StaleTier, LifecycleResync, string][] = [
  ["MESSAGES", "long_sleep_only", "thread-messages channel-messages global-dm-messages builder-messages"],
  ["ENTITY", "long_sleep_only", "thread builder-versions"],
  [
    "ENTITY",
    "always",
    "thread-documents thread-relations-graph thread-relation-neighbours bridge-dialog-relation-neighbours thread-contacts document-history stream stream-info stream-settings stream-statuses stream-custom-fields stream-pinned-threads channel-thread team agent contact docs-v2 installed-app-users app-share-link installed-app-detail installed-app-share-links app-transfer-offers billing-balance billing-upcoming billing-history billing-currencies billing-subscription billing-packages billing-payments bridge builder-app builder-usage team-agent-tokens global-docs",
  ],
  [
    "STATIC",
    "never",
    "thread-attachment team-token team-keys installed-app-token digital-user-profile bridge-topic-thread bridge-attachment sticker-pack-stickers",
  ],
  ["MESSAGES", "never", "read-cursor"],
  [
    "NAVIGATION",
    "always",
    "team-streams team-folders threads kanban table calendar stream-threads channels channel-chats personal-chats sidebar-unread-stream-chats global-chats teams team-overview agents installed-apps bridge-topics builder-apps",
  ],
  ["NAVIGATION", "never", "stream-list-previews stream-deck-top search"],
  [
    "ENTITY",
    "never",
    "stream-saved-filters call-transcription-models billing-purchase-estimate builder-checkout-pipeline sticker-pack global-message-history call-invite-keys",
  ],
  [
    "CATALOG",
    "always",
    "channel-catalog user-blocks agent-catalog apps-catalog sticker-packs-mine phonebook",
  ],
  ["STATIC", "always", "user"],
  ["CATALOG", "long_sleep_only", "installed-app-role"],
  ["MESSAGES", "always", "bridge-messages"],
  ["CATALOG", "never", "sticker-catalog sticker-suggestions"],
];

export const FRESHNESS_REGISTRY: ReadonlyMap<string, FreshnessEntry> = new Map(
  KINDS.flatMap(([staleTier, resyncOnLifecycle, kinds]) =>
    kinds.split(" ").map((kind) => [kind, { staleTier, resyncOnLifecycle }] as const),
  ),
);

/** The kinds that are looked at again when the page wakes. */
export const lifecycleResyncKinds = (): readonly string[] =>
  [...FRESHNESS_REGISTRY].flatMap(([kind, entry]) => (entry.resyncOnLifecycle === "never" ? [] : kind));
