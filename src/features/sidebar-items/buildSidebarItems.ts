import type { LastMessageReaders } from "@/entities/chats/lastMessageReadersStore";
import { pinOfPlace } from "@/entities/folders/records";
import { stripCardBlocks } from "@/entities/messages/cardBlocks";
import { gifPreviewText, parseGifMessage } from "@/entities/messages/gif";
import { effectiveMentionCount, type SidebarActivityEntry } from "@/entities/team-overview/activityStore";
import { type ConversationState, isMutedNow } from "@/entities/team-overview/conversationState";
import { comparePins } from "@/entities/team-overview/pins";
import type { OverviewPin } from "@/entities/team-overview/records";
import { memoByRow } from "@/shared/lib/memoByRow";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { SidebarItem } from "./items";

/** Where an item comes from; each list of the workspace gives one kind. */
interface Source {
  id: string;
  title: string;
  unreadCount: number;
  avatarUrl?: string | null;
  pins?: OverviewPin[];
}

interface ConversationSource extends Source {
  /** Alerts for mentions only. */
  isMuted: boolean;
  state?: ConversationState;
  sourceActivityTs?: number;
}

export interface StreamSource extends ConversationSource {
  unreadThreads: readonly { id: string; unreadCount: number }[];
}

/** What the service tells of the last message. */
export interface SourcePreview {
  sourcePreview?: string;
  sourceActivityTs?: number;
  previewFromServer?: true;
  lastMessageReads?: LastMessageReaders;
}

export interface ChatSource extends ConversationSource, SourcePreview {
  type: string;
  isDirect?: boolean;
  peerUserId?: string | null;
}

export interface GuestThreadSource extends ConversationSource, SourcePreview {
  streamId: string;
}

interface BridgeSource extends Source {
  lastActivityTs: number | null;
  preview?: string | null;
  mutedUntil: number | null;
}

interface BridgeThreadSource extends Source {
  bridgeId: string;
  externalThreadId: string | null;
  lastActivityTs: number | null;
  bridgeName: string | null;
}

type AllowedIds = ReadonlySet<string> | null;
type ActivityLookup = (id: string) => SidebarActivityEntry | undefined;

interface SidebarItemsInput {
  bridgeThreads?: readonly BridgeThreadSource[];
  bridges?: readonly BridgeSource[];
  streams?: readonly StreamSource[];
  chats?: readonly ChatSource[];
  guestThreads?: readonly GuestThreadSource[];
  activeFolderId?: string | null;
  /** What the folder lets through; null lets everything through. */
  allowedStreamIds?: AllowedIds;
  allowedChatIds?: AllowedIds;
  allowedPersonalChatIds?: AllowedIds;
  allowedBridgeIds?: AllowedIds;
  allowedBridgeThreadIds?: AllowedIds;
  activityOf?: ActivityLookup;
}

/** There may be thousands of chats, and a message changes one. */
const memoChatItem = memoByRow<SidebarItem>();

const isAllowed = (id: string | null, allowedIds: AllowedIds): id is string =>
  id !== null && (allowedIds?.has(id) ?? true);

/** The whole list in its order. Equal items stay in the order of the lists visited here. */
export function buildSidebarItems({
  bridgeThreads = [],
  bridges = [],
  streams = [],
  chats = [],
  guestThreads = [],
  activeFolderId = null,
  allowedStreamIds = null,
  allowedChatIds = null,
  allowedPersonalChatIds = null,
  allowedBridgeIds = null,
  allowedBridgeThreadIds = null,
  activityOf = () => undefined,
}: SidebarItemsInput): SidebarItem[] {
  const items: SidebarItem[] = [];
  const add = <T extends Source>(
    sources: readonly T[],
    allowedIds: AllowedIds,
    build: (source: T, id: string) => Omit<SidebarItem, keyof ReturnType<typeof commonFields>>,
  ) => {
    for (const source of sources) {
      const id = normalizeWireId(source.id);
      if (!isAllowed(id, allowedIds)) continue;
      items.push({ ...commonFields(source, id, activeFolderId), ...build(source, id) });
    }
  };

  add(bridgeThreads, allowedBridgeThreadIds, (source) => ({
    kind: "bridgeThread",
    itemType: "BRIDGE_THREAD",
    ...NEVER_MENTIONED,
    isMuted: false,
    activityTs: source.lastActivityTs ?? 0,
    previewText: source.bridgeName,
    previewTs: source.lastActivityTs ?? 0,
    bridgeId: source.bridgeId,
    externalThreadId: source.externalThreadId,
  }));
  add(bridges, allowedBridgeIds, (source) => ({
    kind: "bridge",
    itemType: "BRIDGE",
    ...NEVER_MENTIONED,
    isMuted: isMutedNow(source),
    activityTs: source.lastActivityTs ?? 0,
    previewText: source.preview ?? null,
    previewTs: source.lastActivityTs ?? 0,
  }));
  add(streams, allowedStreamIds, (source, id) => {
    const activity = activityOf(id);
    return {
      kind: "stream",
      itemType: "STREAM",
      ...conversationFields(source, activity, activityOf),
      activityTs: Math.max(activity?.lastActivity ?? 0, source.sourceActivityTs ?? 0),
      previewText: activity?.previewText ?? null,
      previewTs: activity?.previewTs ?? 0,
    };
  });
  for (const source of chats) {
    const { type } = source;
    if (type !== "GROUP_CHAT" && type !== "PERSONAL_CHAT" && type !== "SYSTEM_CHAT") continue;
    const id = normalizeWireId(source.id);
    if (!isAllowed(id, type === "GROUP_CHAT" ? allowedChatIds : allowedPersonalChatIds)) continue;
    const activity = activityOf(id);
    // A mute ends without any change of its chat.
    const inputs = [activity, activeFolderId, isMutedNow(source.state)];
    items.push(
      memoChatItem(source, inputs, () => ({
        ...commonFields(source, id, activeFolderId),
        kind: "chat",
        itemType: type,
        ...conversationFields(source, activity),
        activityTs: chatActivityTs(activity, source.sourceActivityTs),
        ...previewFields(source, activity),
        ...(source.lastMessageReads && { lastMessageReads: source.lastMessageReads }),
        ...((source.isDirect ?? type === "PERSONAL_CHAT") && {
          isDirect: true,
          peerUserId: source.peerUserId ?? null,
        }),
      })),
    );
  }
  // They belong to no folder.
  for (const source of activeFolderId === null ? guestThreads : []) {
    const streamId = normalizeWireId(source.streamId);
    if (!streamId) continue;
    add([source], null, (_, id) => {
      const activity = activityOf(id);
      return {
        kind: "thread",
        itemType: "GUEST_THREAD",
        ...conversationFields(source, activity),
        activityTs: Math.max(activity?.lastActivity ?? 0, source.sourceActivityTs ?? 0),
        ...previewFields(source, activity),
        streamId,
      };
    });
  }
  return items.sort(compareSidebarItems);
}

/** Pinned ones first, by their places; the others by what happened last. */
function compareSidebarItems(a: SidebarItem, b: SidebarItem): number {
  return compareSidebarPins(a, b) || b.activityTs - a.activityTs;
}

function compareSidebarPins(a: SidebarItem, b: SidebarItem): number {
  if (a.pinnedAt === null || b.pinnedAt === null) {
    return Number(a.pinnedAt === null) - Number(b.pinnedAt === null);
  }
  return comparePins(
    { pinnedAt: a.pinnedAt, position: a.pinPosition },
    { pinnedAt: b.pinnedAt, position: b.pinPosition },
  );
}

/** What this client saw wins, unless the service knows something newer. */
export function resolveItemPreview(
  activity: SidebarActivityEntry | undefined,
  serverPreview: string | undefined,
  serverTs = 0,
): { text: string | null; ts: number } {
  const text = withGifLabel(stripCardBlocks(activity?.previewText ?? ""));
  const ts = activity?.previewTs ?? 0;
  if (serverPreview && (!text || serverTs > ts)) return { text: serverPreview, ts: serverTs };
  return text ? { text, ts } : { text: null, ts: 0 };
}

/** The author's name stands before the link, so the label has to follow it. */
function withGifLabel(text: string): string {
  const gif = parseGifMessage(text);
  return gif ? `${gif.restText} ${gifPreviewText(gif.gifUrl)}`.trim() : text;
}

const NEVER_MENTIONED = { isMentioned: false, mentionCount: 0 };

function commonFields({ title, avatarUrl, unreadCount, pins }: Source, id: string, folderId: string | null) {
  const pin = pinOfPlace(pins, folderId);
  return {
    id,
    title,
    avatarUrl: avatarUrl ?? null,
    unreadCount,
    pinnedAt: pin?.pinnedAt ?? null,
    ...(pin && withoutAbsent({ pinPosition: pin.position, pinFolderId: folderId })),
  };
}

function conversationFields(
  { isMuted, state, unreadCount, unreadThreads = [] }: ConversationSource & Partial<StreamSource>,
  activity: SidebarActivityEntry | undefined,
  activityOf?: ActivityLookup,
) {
  const inThreads = unreadThreads.reduce(
    (sum, thread) => sum + effectiveMentionCount(activityOf?.(thread.id), thread.unreadCount),
    0,
  );
  const mentionCount = state?.mentions ?? Math.max(effectiveMentionCount(activity, unreadCount), inThreads);
  return {
    isMuted: isMuted || isMutedNow(state),
    isMentioned: mentionCount > 0,
    mentionCount,
    ...(state && { state }),
  };
}

function previewFields(
  { sourcePreview, sourceActivityTs, previewFromServer }: SourcePreview,
  activity: SidebarActivityEntry | undefined,
) {
  const { text, ts } = resolveItemPreview(activity, sourcePreview, sourceActivityTs);
  return { previewText: text, previewTs: ts, ...(previewFromServer && { previewFromServer }) };
}

/** An event without a message, such as a call, does not move a chat whose time the service tells. */
function chatActivityTs(activity: SidebarActivityEntry | undefined, sourceActivityTs: number | undefined) {
  if (sourceActivityTs === undefined) return activity?.lastActivity ?? 0;
  return Math.max(sourceActivityTs, activity?.previewTs ?? 0);
}
