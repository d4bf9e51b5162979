import type { Publisher } from "../socket/publisher.ts";
import type { Clock } from "./clock.ts";
import type { FeatureName } from "./features.ts";

export type ServiceKind = "fixed" | "registry";

/** Somebody who can sign in or is only told about; the same person in every workspace. */
export interface Person {
  id: string;
  /** The unique name that controls and tests use in place of the id. */
  key: string;
  phone: string | null;
  name: string;
  avatarUrl: string | null;
  isOnline: boolean;
  lastSeenAt: number | null;
  /** Set: every call answers 403 USER_BLOCKED. */
  suspended: { reason: string; at: number } | null;
}

/** What a key of the seed stands for. */
export interface SeedKey {
  type: string;
  id: string;
  stream_id?: string;
  path: string;
}

/** Everything that the service knows. One reset makes a new one. */
export interface World {
  kind: ServiceKind;
  seed: number;
  clock: Clock;
  publisher: Publisher;
  /** What is switched off, as in an older service. */
  missingFeatures: Set<FeatureName>;
  people: Map<string, Person>;
  keys: Map<string, SeedKey>;
  /** Ends what the world does by itself; a reset calls it before it makes the next world. */
  end(): void;
}

export interface WorldOptions {
  kind: ServiceKind;
  seed: number;
  clock: Clock;
  publisher: Publisher;
  /** Where files are served from, for addresses in records; null while the media port is off. */
  mediaUrl: string | null;
  webDomain: string;
}
