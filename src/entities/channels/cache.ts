/*
 * Holds the query keys for channels and the changes made to their cached data. The list of
 * channels is patched in place when one is added, changed or removed, while chats and single
 * threads are refetched or dropped by channel. The keys of these end with the channel, so that one
 * call reaches whatever was cached under longer keys that begin with them.
 */
import type { QueryClient } from "@tanstack/react-query";
import { patchQueryData } from "@/shared/lib/query/cacheAccess";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import type { Channel } from "./records";

const keys = {
  catalog: (teamId: string) => ["channel-catalog", teamId],
  list: (teamId: string) => ["channels", teamId],
  /** Of one channel; what it was asked for follows. */
  chats: (teamId: string, channelId: string) => ["channel-chats", teamId, channelId],
  /** Of one channel; the chat follows. */
  thread: (teamId: string, channelId: string) => ["channel-thread", teamId, channelId],
};

/**
 * A list that hasn't been loaded stays undefined. Starting one here would make a single channel
 * look like the whole list.
 */
const patchList = (client: QueryClient, teamId: string, change: (channels: Channel[]) => Channel[]) =>
  patchQueryData<Channel[]>(client, keys.list(teamId), (channels) => channels && change(channels));

/** The channels of a workspace, and the lists of their chats. */
export const channelsCache = {
  keys,

  refetchListNow: (client: QueryClient, teamId: string) =>
    client.invalidateQueries({ queryKey: keys.list(teamId) }),
  // Both the lists of chats and the single chats are refetched, since they are cached under
  // separate keys and would otherwise disagree.
  refetchChannelSoon(client: QueryClient, teamId: string, channelId: string): void {
    refetchSoon(client, keys.chats(teamId, channelId));
    refetchSoon(client, keys.thread(teamId, channelId));
  },

  // A channel that is already listed stays as it is, so inserting twice makes no duplicate; new
  // values for it go through `applyChannelPatch`.
  insertChannel: (client: QueryClient, teamId: string, channel: Channel) =>
    patchList(client, teamId, (channels) =>
      channels.some(({ id }) => id === channel.id) ? channels : [...channels, channel],
    ),
  // An id that isn't in the list changes no channel and adds none.
  applyChannelPatch: (client: QueryClient, teamId: string, channelId: string, patch: Partial<Channel>) =>
    patchList(client, teamId, (channels) =>
      channels.map((channel) => (channel.id === channelId ? { ...channel, ...patch } : channel)),
    ),
  removeChannel(client: QueryClient, teamId: string, channelId: string): void {
    patchList(client, teamId, (channels) => channels.filter(({ id }) => id !== channelId));
    // Removed rather than invalidated, because a refetch would ask for the chats of a channel that
    // is no longer there.
    client.removeQueries({ queryKey: keys.chats(teamId, channelId) });
  },
};
