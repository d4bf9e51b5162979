// What `apps:user` tells.

export const APP_INSTALLATION_EVENTS = {
  installed: "app_installed",
  updated: "app_updated",
  removed: "app_removed",
  shared: "app_shared",
  shareRevoked: "app_share_revoked",
  accessUpdated: "app_access_updated",
  balanceSettingsUpdated: "app_balance_settings_updated",
  digitalUsersSettingsUpdated: "app_digital_users_settings_updated",
  bridgeAdded: "app_bridge_added",
  bridgeUpdated: "app_bridge_updated",
  bridgeRemoved: "app_bridge_removed",
  digitalUserCreated: "app_digital_user_created",
  digitalUserUpdated: "app_digital_user_updated",
  digitalUserRemoved: "app_digital_user_removed",
} as const;
export const APP_INSTALLATION_EVENT_NAMES: ReadonlySet<string> = new Set(
  Object.values(APP_INSTALLATION_EVENTS),
);

export const APP_WAKE_EVENTS = {
  ready: "app_ready",
  failed: "app_wake_failed",
} as const;
export const APP_WAKE_EVENT_NAMES: ReadonlySet<string> = new Set(Object.values(APP_WAKE_EVENTS));

export const APP_TRANSFER_EVENTS = {
  offerReceived: "app_transfer_offer_received",
  offerClosed: "app_transfer_offer_closed",
  started: "app_transfer_started",
  finished: "app_transfer_finished",
} as const;
export const APP_TRANSFER_EVENT_NAMES: ReadonlySet<string> = new Set(Object.values(APP_TRANSFER_EVENTS));

export const APPS_LAYOUT_UPDATED = "apps_layout_updated";
