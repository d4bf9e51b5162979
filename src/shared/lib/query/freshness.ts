import type { QueryKey } from "@tanstack/react-query";
import { MESSAGE_KINDS } from "./messageKinds";

const MINUTE = 60_000;
const TEN_MINUTES = 10 * MINUTE;
const HOUR = 60 * MINUTE;

export const MESSAGES_FRESH_MS = MINUTE / 2;

/** By the first word of a query's key. What isn't named here is fresh for a minute. */
const FRESH_FOR: ReadonlyMap<unknown, number> = new Map([
  ...MESSAGE_KINDS.map((kind) => [kind, MESSAGES_FRESH_MS] as const),

  ["agent-catalog", TEN_MINUTES],
  ["apps-catalog", TEN_MINUTES],
  ["channel-catalog", TEN_MINUTES],
  ["installed-app-role", TEN_MINUTES],
  ["phonebook", TEN_MINUTES],
  ["related-channel-chat", TEN_MINUTES],
  ["sticker-catalog", TEN_MINUTES],
  ["sticker-packs-mine", TEN_MINUTES],
  ["sticker-suggestions", TEN_MINUTES],
  ["user-blocks", TEN_MINUTES],

  ["bridge-topic-thread", HOUR],
  ["digital-user-profile", HOUR],
  // Each new token loads the pages of apps and agents anew.
  ["installed-app-token", HOUR],
  ["team-agent-tokens", HOUR],
  ["replied-message", HOUR],
  ["sticker-pack-stickers", HOUR],
  ["user-profile", HOUR],
]);

/** How long data counts as fresh. The query client asks this for every query that doesn't say otherwise. */
export const freshFor = ({ queryKey }: { queryKey: QueryKey }): number =>
  FRESH_FOR.get(queryKey[0]) ?? MINUTE;
