/** What an older service lacks: the routes answer 404 ROUTE_NOT_FOUND and the keys are absent. */
export const FEATURES = [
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
  "draft_ends",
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
