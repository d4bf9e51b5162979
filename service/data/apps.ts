import type { Json } from "./records.ts";
import type { World } from "./world.ts";

interface AppVersion {
  id: string;
  name: string;
  description: string;
  publishedAt: number;
}

/** An app as the market offers it. */
export interface CatalogApp {
  id: string;
  name: { ru: string; en: string };
  /** Markdown. */
  description: string;
  authorId: string;
  tags: string[];
  avatarUrl: string;
  /** In whole tokens; 0 = free. */
  price: number;
  buyerIds: Set<string>;
  /** How many run elsewhere. */
  launches: number;
  isBuilder: boolean;
  /** The app's image is made only when somebody installs it, which takes a while. */
  isBuiltLate: boolean;
  hasSettings: boolean;
  /** Newest first. */
  versions: [AppVersion, ...AppVersion[]];
}

export type AppState =
  | { is: "running" | "starting" | "asleep" | "waking" }
  | { is: "stopped"; by: "USER" | "SYSTEM"; reason: string };

export type AccessType = "ADMIN" | "USER";

interface Grant {
  type: AccessType;
  at: number;
  /** The link through which it was taken. */
  linkId: string | null;
}

export interface ShareLink {
  id: string;
  key: string;
  type: AccessType;
  target: { kind: string; threadId: string; streamId: string | null };
  createdBy: string;
  createdAt: number;
}

export interface AppDomain {
  domain: string;
  hasAutoCertificate: boolean;
  certificateExpiresAt: number | null;
  activatedAt: number | null;
  noticeDays: number[] | null;
  /** Null: a name below the platform's own domain, or a certificate of the owner. */
  issue: "AWAITING_ACTIVATION" | "ACTIVE" | "DNS_NOT_CONFIGURED" | "ISSUE_FAILED" | null;
}

/** An image that is or was being made for an installation. */
interface Rebuild {
  id: string;
  kind: string;
  state: string;
  failureCode: string | null;
  createdAt: number;
  deadlineAt: number;
  finishedAt: number | null;
}

/** An app at work for its owner and those with whom he shares it. */
export interface Installation {
  id: string;
  name: string;
  description: string | null;
  catalogId: string | null;
  avatarUrl: string | null;
  ownerId: string;
  createdAt: number;
  version: string;
  state: AppState;
  /** Host and port of its pages; null: it has none yet. */
  address: string | null;
  hasSettings: boolean;
  allowsBots: boolean;
  lowBalanceThreshold: number | null;
  startsAfterTopUp: boolean;
  rebuild: Rebuild | null;
  /** Null: nothing is known of its health. */
  health: { state: "HEALTHY" | "UNHEALTHY" | "NO_CHECK"; since: number } | null;
  grants: Map<string, Grant>;
  links: ShareLink[];
  domains: AppDomain[];
  complaints: Map<string, string>;
  /** The next removal leaves its bots in their chats. */
  keepsBots: boolean;
}

export const KEEPS = ["ACCESS_GRANTS", "GIVER_CONTAINERS_BOTS", "BRIDGE_RELATIONS", "DOMAINS"] as const;
export type Keep = (typeof KEEPS)[number];

type OfferState = "PENDING" | "IN_PROGRESS" | "TRANSFERRED" | "DECLINED" | "REVOKED" | "EXPIRED";

/** Apps that one person hands over to another: as their author, or as the owner of installations. */
export interface TransferOffer {
  id: string;
  kind: "CARDS" | "INSTALLATIONS";
  giverId: string;
  receiverId: string;
  price: number;
  /** What it is about, with the names of that time. */
  items: { id: string; name: string }[];
  keeps: Keep[];
  state: OfferState;
  declineReason: string | null;
  failureCode: string | null;
  transferId: string | null;
  createdAt: number;
  expiresAt: number;
}

/** All that the service knows of apps; the same in every workspace. */
export interface Apps {
  catalog: Map<string, CatalogApp>;
  installations: Map<string, Installation>;
  offers: Map<string, TransferOffer>;
  /** How each person has arranged his apps. */
  layouts: Map<string, { layout: Json[]; version: number }>;
  /** Ports of this machine on which apps can show their pages. */
  freePorts: number[];
}

export const newApps = (ports: readonly number[] = []): Apps => ({
  catalog: new Map(),
  installations: new Map(),
  offers: new Map(),
  layouts: new Map(),
  freePorts: [...ports],
});

export type AppRole = "OWNER" | AccessType;

export function appRole({ ownerId, grants }: Installation, userId: string): AppRole | null {
  return ownerId === userId ? "OWNER" : (grants.get(userId)?.type ?? null);
}

export const peopleOfApp = ({ ownerId, grants }: Installation): string[] => [ownerId, ...grants.keys()];

export const installationsOf = ({ apps }: World, userId: string): Installation[] =>
  [...apps.installations.values()].filter((installation) => appRole(installation, userId));

/** What counts against the plan of a person. */
export const runningOf = ({ apps }: World, userId: string): Installation[] =>
  [...apps.installations.values()].filter(
    ({ ownerId, state }) => ownerId === userId && state.is !== "stopped",
  );

export const isRebuilding = ({ rebuild }: Installation) => rebuild !== null && rebuild.finishedAt === null;

export const isBuilder = ({ apps }: World, { catalogId }: Installation) =>
  apps.catalog.get(catalogId ?? "")?.isBuilder ?? false;

export const botsOfApp = ({ bots }: World, { id }: Installation) =>
  [...bots.values()].filter(({ appId }) => appId === id);

export const bridgesOfApp = ({ bridges }: World, { id }: Installation) =>
  [...bridges.values()].filter(({ installationId }) => installationId === id);

/** Why an app and all that hangs on it stand still; null while it works. */
export function stopOf({ apps }: World, installationId: string): Extract<AppState, { is: "stopped" }> | null {
  const state = apps.installations.get(installationId)?.state;
  return state?.is === "stopped" ? state : null;
}

/** On this machine where there is a port left, else a name that leads nowhere. */
export function takeAddress({ apps, webDomain }: World, id: string): string {
  const port = apps.freePorts.shift();
  return port ? `localhost:${port}` : `${id.slice(0, 8)}.app.${webDomain}`;
}
