export type StaleTier = "MESSAGES" | "ENTITY" | "STATIC" | "NAVIGATION" | "CATALOG";

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

/** How long data counts as fresh. */
export const STALE_TIME_BY_TIER: Record<StaleTier, number> = {
  MESSAGES: MINUTE / 2,
  ENTITY: MINUTE,
  NAVIGATION: MINUTE,
  CATALOG: 10 * MINUTE,
  STATIC: 60 * MINUTE,
};

/** How long data that nobody shows stays. Restored data of an age below the persister's limit must survive, hence a day. */
export const GC_TIME_BY_TIER: Record<StaleTier, number> = {
  MESSAGES: DAY,
  ENTITY: DAY,
  NAVIGATION: DAY,
  CATALOG: DAY,
  STATIC: DAY,
};
