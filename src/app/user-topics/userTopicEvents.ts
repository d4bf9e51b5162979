import { streamPinnedThreadsCache } from "@/entities/streams/pinned";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import {
  USER_CHANNEL_EVENTS as EVENTS,
  isFolderEvent,
  LIST_ONLY_EVENTS,
} from "@/entities/team-overview/payloads";
import { stickerPacksChanged } from "@/features/stickers/stickerPacksChanged";
import { PTS_RESET } from "@/shared/lib/addresses/topicEvents";
import { blockChanged } from "./blockEvents";
import {
  bridgeDialogFiled,
  bridgeMembershipChanged,
  bridgeUnreadChanged,
  notificationsUpdated,
} from "./bridgeEvents";
import {
  chatConverted,
  chatCreated,
  chatPeopleChanged,
  chatRemoved,
  chatsChanged,
  chatUpdated,
  historyLost,
} from "./chatEvents";
import { folderRealtimeBridge } from "./folderEvents";
import { mentioned, messageAdded, messageRemoved, messagesRead, messageUpdated } from "./messageEvents";
import { streamMemberRemoved, streamOwnerChanged, streamUpdated } from "./streamEvents";
import { onlineUsersTold } from "./teamPresence";
import {
  conversationStateChanged,
  guestThreadAdded,
  guestThreadRemoved,
  guestThreadsCollapsed,
  guestThreadUpdated,
  ownThreadsChanged,
} from "./threadEvents";
import { unreadCountsChanged } from "./unreadCountEvents";
import { imageRebuilt } from "./useImageRebuildWatcher";
import type { UserTopic, UserTopicHandler } from "./userTopic";

/**
 * Three listen to the same topics by themselves: notifications of messages (`useTeamMessageNotifications`), incoming
 * calls (`useIncomingInvites`) and those that run (`useUserCallEvents`).
 */
const HANDLERS: ReadonlyMap<string, UserTopicHandler> = new Map([
  [
    EVENTS.messageAdded,
    (topic, payload) => {
      messageAdded(topic, payload);
      imageRebuilt(topic, payload);
    },
  ],
  [EVENTS.messageUpdated, messageUpdated],
  [EVENTS.messageRemoved, messageRemoved],
  [EVENTS.unreadCounts, unreadCountsChanged],
  [EVENTS.mentioned, mentioned],
  [EVENTS.itemPinUpdated, itemPinUpdated],
  [EVENTS.pinsReordered, pinsReordered],
  [EVENTS.threadPinUpdated, ({ client, teamId }) => streamPinnedThreadsCache.refetchTeamSoon(client, teamId)],
  [EVENTS.joinedThread, ownThreadsChanged],
  [EVENTS.leftThread, ownThreadsChanged],
  [EVENTS.streamUpdated, streamUpdated],
  [EVENTS.streamMemberRemoved, streamMemberRemoved],
  ["stream_owner_changed", streamOwnerChanged],
  [EVENTS.guestThreadAdded, guestThreadAdded],
  [EVENTS.guestThreadUpdated, guestThreadUpdated],
  [EVENTS.guestThreadRemoved, guestThreadRemoved],
  [EVENTS.guestThreadsCollapsed, guestThreadsCollapsed],
  [EVENTS.threadCreated, chatCreated],
  [EVENTS.threadRemoved, chatRemoved],
  [EVENTS.chatConverted, chatConverted],
  [PTS_RESET, historyLost],
  ["notifications_updated", notificationsUpdated],
  ["bridge_unread_changed", bridgeUnreadChanged],
  ["bridge_membership_changed", bridgeMembershipChanged],
  ["bridge_thread_pin_updated", bridgeDialogPinned],
  ["bridge_thread_pins_reordered", pinsReordered],
  ["bridge_thread_folder_item_added", bridgeDialogFiled(true)],
  ["bridge_thread_folder_item_removed", bridgeDialogFiled(false)],
  ["online_users", onlineUsersTold],
  ["user_block_added", blockChanged("user_block_added")],
  ["user_block_removed", blockChanged("user_block_removed")],
  ["sticker_packs_updated", stickerPacksChanged],
]);

/** On `team:user` these names are those of other events. */
const CHAT_HANDLERS: ReadonlyMap<string, UserTopicHandler> = new Map([
  [EVENTS.messageRead, messagesRead],
  [EVENTS.threadUpdated, chatUpdated],
  [EVENTS.chatUpdated, chatUpdated],
  [EVENTS.threadUserAdded, chatPeopleChanged],
  [EVENTS.chatUserAdded, chatPeopleChanged],
  [EVENTS.threadUserRemoved, chatPeopleChanged],
  [EVENTS.chatUserRemoved, chatPeopleChanged],
]);

/** What `team:user` and `chats:user` tell, into everything that the lists of the workspace are drawn from. */
export function applyUserTopicEvent(topic: UserTopic, event: string, payload: unknown): void {
  const handle = HANDLERS.get(event) ?? (topic.scope === "chats" ? CHAT_HANDLERS.get(event) : undefined);
  if (handle) handle(topic, payload);
  else if (isFolderEvent(event)) folderRealtimeBridge(topic, event, payload);
  else if (LIST_ONLY_EVENTS.has(event)) chatsChanged(topic);
  else conversationStateChanged(topic, event, payload);
}

function itemPinUpdated({ client, teamId }: UserTopic, payload: unknown): void {
  const team = { teamId };
  teamOverviewCache.applyEvent(client, team, () =>
    teamOverviewCache.events.itemPinUpdated(client, team, payload),
  );
}

/** The event doesn't say enough of a dialog that wasn't listed before. */
function bridgeDialogPinned(topic: UserTopic, payload: unknown): void {
  itemPinUpdated(topic, payload);
  teamOverviewCache.refetchSoon(topic.client, topic);
}

function pinsReordered({ client, teamId }: UserTopic, payload: unknown): void {
  const team = { teamId };
  const isApplied = teamOverviewCache.applyEvent(client, team, () =>
    teamOverviewCache.events.pinsReordered(client, team, payload),
  );
  if (!isApplied) teamOverviewCache.refetchSoon(client, team);
}
