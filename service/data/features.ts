/**
 * What one service does for the client and another leaves to it. Off until a test switches it on: a client that holds
 * with the harder way holds with both.
 */
export const KINDNESSES = ["draft_ends", "known_sends"] as const;

/** What an older service lacks: the routes answer 404 ROUTE_NOT_FOUND and the keys are absent. */
export const FEATURES = [
  ...KINDNESSES,
  "media_port",
  "uploads",
  "stickers",
  "usernames",
  "saved_filters",
  "relations",
  "documents",
  "app_sharing",
  "invite_keys",
  "overview",
  "drafts",
  "window_paging",
  "difference",
  "numbering",
  "member_echo",
  "chat_roles",
  "chat_peers",
  "private_streams",
  "call_automation",
  "subscriptions",
  "bridge_members",
] as const;

export type FeatureName = (typeof FEATURES)[number];
