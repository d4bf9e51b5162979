import type { RelationNeighbour, RelationPlaceType } from "@/entities/relations/records";

type Id = string;

interface NamedPlace {
  id: Id;
  name: string;
}

/** A place that a chat is related to, as its screen lists it. */
export interface RelationEntry {
  /** Of the chat on the other side. */
  id: Id;
  title: string;
  stream?: NamedPlace;
  /** An outside channel that the chat publishes into. */
  channel?: NamedPlace;
  /** That is a bridge then, whose dialogs nobody can open here. */
  isOfBridge?: boolean;

  /** Below: only where a relation is a record of its own. */
  relationId?: string;
  kind?: RelationPlaceType;
  /** False: the viewer may not open it. */
  accessible?: boolean;
  bridge?: { id: string; name: string | null };
  externalThreadId?: string | null;
}

export const canOpenRelation = ({ accessible, isOfBridge }: RelationEntry): boolean =>
  accessible !== false && !isOfBridge;

/** The titles of the dialogs with customers, who get each message of the chat; null of those that are closed to the viewer. */
export const titlesOfDialogs = (relations: readonly RelationEntry[] = []): (string | null)[] =>
  relations
    .filter(({ kind, isOfBridge }) => kind === "bridge_dialog" || isOfBridge)
    .map(({ title, accessible }) => (accessible !== false && title) || null);

type Change<Args extends unknown[]> = (...args: Args) => Promise<void>;

/** What changes the relations of a chat. A change that failed rejects with the sentence to show. */
export interface RelationChanges {
  onAddRelation: Change<[threadId: Id, streamId?: Id | null]>;
  onAddBridgeRelation?: Change<[bridgeId: string, externalThreadId: string]>;
  onAddChannelRelation: Change<[channelId: Id, threadId: string]>;
  onCreateAndAddRelation: Change<[streamId: Id, title: string]>;
  onRemoveRelation: Change<[relationId: Id]>;
  onRemoveChannelRelation: Change<[channelId: Id, threadId: string]>;
}

export interface ThreadRelationsData extends RelationChanges {
  /** Missing until they are loaded, and where they aren't asked for. */
  list?: RelationEntry[];
  isLoading: boolean;
  /** Loads them once more; only there when they couldn't be loaded. */
  retry?: () => void;
  /** The outside channels of the workspace. */
  channels?: NamedPlace[];
  streams: { id: Id; title: string }[];
  bridges?: NamedPlace[];
}

/** What both models of relations ask of the chat on screen. */
export interface RelationsOptions {
  teamId: string | null | undefined;
  threadId: Id | null | undefined;
  resolvedStreamId?: Id | null;
  canViewRelations: boolean;
  /** The viewer may see the chat. */
  isReady: boolean;
}

export function toRelationRow({ relationId, side }: RelationNeighbour): RelationEntry {
  const { threadId, title, chat, stream, bridge, externalThreadId, type, accessible } = side;
  return {
    id: threadId,
    title: title ?? chat?.name ?? externalThreadId ?? "",
    ...(stream && { stream: { id: stream.id, name: stream.name ?? "" } }),
    relationId,
    kind: type,
    accessible,
    ...(bridge && { bridge }),
    externalThreadId,
  };
}

export interface ChannelThread {
  channel_id: Id;
  thread_id: string;
}

/** The two lists in which a chat keeps its relations on the service. */
export function splitRelationTargets(relations: readonly Pick<RelationEntry, "id" | "channel">[] = []): {
  streamIds: Id[];
  channelEntries: ChannelThread[];
} {
  const streamIds: Id[] = [];
  const channelEntries: ChannelThread[] = [];
  for (const { id, channel } of relations) {
    if (channel) channelEntries.push({ channel_id: channel.id, thread_id: String(id) });
    else streamIds.push(id);
  }
  return { streamIds, channelEntries };
}
