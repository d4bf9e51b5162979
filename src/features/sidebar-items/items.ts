import type { CallPresence } from "@/entities/calls/presence";
import type { LastMessage } from "@/entities/conversations/applyNews";
import type { SidebarItemType } from "@/entities/folders/records";
import type { ConversationState } from "@/entities/team-overview/conversationState";
import type { MemberId } from "@/shared/lib/wire/ids";

/** A row of the workspace's list, whatever stands behind it. */
export interface SidebarItem extends Partial<CallPresence> {
  /** "thread" is a chat of somebody else's stream that the viewer was let into. */
  kind: "bridgeThread" | "bridge" | "stream" | "chat" | "thread";
  /** How folders and pins name it. */
  itemType: SidebarItemType | "GUEST_THREAD";
  id: string;
  title: string;
  avatarUrl: string | null;
  unreadCount: number;
  isMuted: boolean;
  isMentioned: boolean;
  mentionCount: number;
  /** New ones, to the viewer's messages. */
  reactionCount: number;
  state?: ConversationState;

  /** In the shown folder, or in the list of everything; null when it is not pinned there. */
  pinnedAt: number | null;
  pinPosition?: number | null;
  /** Only of pinned items; null is the list of everything. */
  pinFolderId?: string | null;

  /** Epoch ms; 0 when nothing is known. */
  activityTs: number;
  previewText: string | null;
  last: LastMessage | null;
  /** The service itself told the last message, or that there is none. */
  previewFromServer?: true;

  /** Of chats with one other person or bot. */
  isDirect?: true;
  peerUserId?: MemberId | null;

  bridgeId?: string;
  externalThreadId?: string | null;
  /** Of guest threads. */
  streamId?: string;
}

/** Ids are unique only within a kind of items. */
export const sidebarItemKey = ({ itemType, id }: Pick<SidebarItem, "itemType" | "id">) => `${itemType}-${id}`;
