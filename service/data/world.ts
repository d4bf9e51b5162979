import type { MediaRooms } from "../media-room/rooms.ts";
import type { Publisher } from "../socket/publisher.ts";
import type { Apps } from "./apps.ts";
import type { Call, CallInvite, Calls } from "./calls.ts";
import type { Clock } from "./clock.ts";
import type { FeatureName } from "./features.ts";
import type {
  Agent,
  Bot,
  Bridge,
  BridgeDialog,
  Channel,
  Contact,
  FileContent,
  Folder,
  Json,
  Message,
  NotificationType,
  PhoneBookEntry,
  Pin,
  Relation,
  StickerPack,
  Stream,
  Thread,
} from "./records.ts";

import type { Upload } from "./uploads.ts";
import type { Wallet } from "./wallet.ts";

export type ServiceKind = "fixed" | "registry";

export type WorkspaceRole = "OWNER" | "ADMIN" | "USER";

/** A workspace as its members see it from outside. */
export interface Workspace {
  id: string;
  name: string;
  description: string;
  avatarUrl: string | null;
  inviteKeys: { key: string; expiresAt: number }[];
}

/** Everywhere a person can have conversations; the same for all worlds of a service. */
export interface Spaces {
  /** By id. Where there is only one, it is "default". */
  workspaces: Map<string, World>;
  /** Personal chats where they have a service of their own; null: each workspace has its own. */
  personal: World | null;
}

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
  username: string | null;
  lastSeenVisibility: "EVERYONE" | "CONTACTS" | "NOBODY";
  language: "RUS" | "UZB" | "ENG";
  currency: string;
  callTranscription: Json | null;
  lowBalanceThreshold: number | null;
  /** The person must still give a name. */
  nameRequired: boolean;
}

/** What a key of the seed stands for. */
interface SeedKey {
  type: string;
  id: string;
  stream_id?: string;
  path: string;
}

/** What the service knows of one workspace, and of the people whom all of them share. A reset makes new ones. */
export interface World {
  kind: ServiceKind;
  seed: number;
  clock: Clock;
  publisher: Publisher;
  mediaRooms: MediaRooms;
  /** Where files are served from, for addresses in records; null while the media port is off. */
  mediaUrl: string | null;
  /** Where people pay. */
  bankUrl: string;
  webDomain: string;
  /** What is switched off, as in an older service. */
  missingFeatures: Set<FeatureName>;
  spaces: Spaces;
  people: Map<string, Person>;
  keys: Map<string, SeedKey>;
  workspace: Workspace;
  /** The members of the workspace; others are only in single chats or threads. */
  roles: Map<string, WorkspaceRole>;
  /** By person; `memberNumber` gives them out. */
  memberNumbers: Map<string, number>;
  apps: Apps;
  bots: Map<string, Bot>;
  bridges: Map<string, Bridge>;
  /** These and the agents only where there are several workspaces. */
  channels: Map<string, Channel>;
  agents: Map<string, Agent>;
  streams: Map<string, Stream>;
  threads: Map<string, Thread>;
  relations: Map<string, Relation>;
  contacts: Contact[];
  avatars: Map<string, FileContent>;
  stickerPacks: Map<string, StickerPack>;
  uploads: Map<string, Upload>;
  calls: Calls;
  /** By person, as everything below. */
  folders: Map<string, Folder[]>;
  pins: Map<string, Pin[]>;
  blocks: Map<string, Map<string, number>>;
  phoneBooks: Map<string, PhoneBookEntry[]>;
  /** The mode of personal chats that have none of their own. */
  personalNotifications: Map<string, NotificationType>;
  /** The packs of each person in his order. */
  installedPacks: Map<string, string[]>;
  wallets: Map<string, Wallet>;
  /** Of the browsers that want to be told also when no page is open. */
  pushTokens: Map<string, Set<string>>;
  /** What went out to them, oldest first; nothing leaves the machine. */
  pushes: { token: string; payload: Json }[];
  /** Who types where ("thread person"), with the undo of the moment when that ends by itself. */
  typing: Map<string, () => void>;
  /** The people of the demo who act by themselves; `speed` 2 is twice as fast. */
  script: {
    answers: boolean;
    background: boolean;
    speed: number;
    said: number;
    stopLife: (() => void) | null;
    /** Whoever of them listens hears every new message. */
    hear: ((world: World, thread: Thread, message: Message) => void) | null;
    /** A button of an app outside was pressed. */
    press: ((world: World, dialog: BridgeDialog, userId: string, label: string) => void) | null;
    /** Somebody is called. */
    ring: ((world: World, call: Call, invite: CallInvite) => void) | null;
  };
  /** The next whole number for records that have such ids. */
  nextNumber(): number;
  /** Runs once, unless the world has ended by then; returns the undo. */
  later(ms: number, run: () => void): () => void;
  /** Makes one more workspace, in which nobody is yet. */
  openWorkspace(name: string): World;
  /** Ends what the world does by itself; a reset calls it before it makes the next world. */
  end(): void;
}

export interface WorldOptions {
  kind: ServiceKind;
  seed: number;
  clock: Clock;
  /** Opens the sockets of one workspace, or of personal chats. */
  connect(world: () => World, isPersonal: boolean): Publisher;
  /** Where calls are heard and seen; rooms of its own when absent. */
  mediaRooms?: MediaRooms;
  /** Where files are served from, for addresses in records; null while the media port is off. */
  mediaUrl: string | null;
  /** Where people pay; "" when nobody does. */
  bankUrl?: string;
  webDomain: string;
  /** Ports of this machine on which apps show their pages. */
  appPorts?: readonly number[];
  /** The region whose language and currency new people get; RUS when absent. */
  location?: "RUS" | "UZB";
  /** Whether the scripted person answers and the background talk goes on from the start. */
  script?: boolean;
}
