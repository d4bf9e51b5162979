// What `billing:user` tells.

export const BALANCE_CHANGED = "balance_changed";
export const SUBSCRIPTION_CHANGED = "subscription_changed";
