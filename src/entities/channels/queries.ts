import { type InfiniteData, type UseQueryResult, useInfiniteQuery, useQuery } from "@tanstack/react-query";
import { useCallback } from "react";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { isAdminOrOwner, type TeamMember, type TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findMember } from "@/entities/users/records";
import { useViewerStore } from "@/entities/users/viewerStore";
import { offers } from "@/shared/config/contours";
import { errorRefetchInterval } from "@/shared/lib/session/queryPolicies";
import { getChannelThread, listChannelCatalog, listChannelChats, listTeamChannels } from "./api";
import { channelsCache } from "./cache";
import type { Channel, ChannelChat, ChannelKind } from "./records";

const { keys } = channelsCache;
const CHATS_PAGE_SIZE = 50;

/** Whoever isn't among the members sees what the service has sent. */
export function visibleChannels(channels: Channel[], member: TeamMember | undefined): Channel[] {
  if (!member || isAdminOrOwner(member)) return channels;
  return channels.filter(
    ({ userIds, agentIds, adminIds }) =>
      userIds.length + agentIds.length === 0 || [...userIds, ...adminIds].includes(member.id),
  );
}

/** The channels of the workspace that the viewer may use. */
export function useTeamChannelsQuery(teamId: string | null | undefined): UseQueryResult<Channel[]> {
  const viewer = useViewerStore((state) => state.viewer);
  const selectMember = useCallback(
    ({ users }: TeamOverviewSnapshot) => findMember(users, viewer?.uuid),
    [viewer],
  );
  const member = useTeamOverviewSelect(teamId, selectMember).data;
  return useQuery<Channel[]>({
    queryKey: keys.list(teamId ?? "0"),
    queryFn: ({ signal }) => listTeamChannels(teamId ?? "", { signal }),
    select: useCallback((channels: Channel[]) => visibleChannels(channels, member), [member]),
    enabled: Boolean(teamId) && offers("channels"),
    refetchInterval: errorRefetchInterval,
  });
}

export function useChannelCatalogQuery(
  teamId: string | null | undefined,
  { enabled = true }: { enabled?: boolean } = {},
): UseQueryResult<ChannelKind[]> {
  return useQuery({
    queryKey: keys.catalog(teamId ?? "0"),
    queryFn: ({ signal }) => listChannelCatalog(teamId ?? "", { signal }),
    enabled: enabled && Boolean(teamId),
  });
}

/** A chat that has moved while the pages were loaded stands in two of them. */
export function mergeChatPages({ pages }: Pick<InfiniteData<ChannelChat[]>, "pages">): ChannelChat[] {
  const byId = new Map<string, ChannelChat>();
  for (const chat of pages.flat()) if (!byId.has(chat.id)) byId.set(chat.id, chat);
  return [...byId.values()];
}

/** Not every channel leaves out what it is asked to: its pages would never end. */
export const hasMoreChats = (pages: ChannelChat[][]): boolean =>
  mergeChatPages({ pages }).length > mergeChatPages({ pages: pages.slice(0, -1) }).length;

/** The channel's chats, page by page. `filter` as the service takes it. */
export function useChannelThreadsQuery(teamId: string, channelId: string | null, filter: string | null) {
  return useInfiniteQuery({
    queryKey: [...keys.chats(teamId, channelId ?? "0"), CHATS_PAGE_SIZE, filter],
    queryFn: ({ pageParam: skip, signal }) =>
      listChannelChats(teamId, channelId ?? "", { limit: CHATS_PAGE_SIZE, skip, filter }, { signal }),
    initialPageParam: 0,
    getNextPageParam: (_page, pages, skip) => (hasMoreChats(pages) ? skip + CHATS_PAGE_SIZE : null),
    select: mergeChatPages,
    enabled: Boolean(teamId && channelId),
    // Another filter of the same channel.
    placeholderData: (previous, query) => (query?.queryKey[2] === channelId ? previous : undefined),
  });
}

/** One chat, for whoever comes to it by a link: it may stand far down in the list. */
export function useChannelThreadQuery(teamId: string, channelId: string, chatId: string) {
  return useQuery({
    queryKey: [...keys.thread(teamId, channelId), chatId],
    queryFn: ({ signal }) => getChannelThread(teamId, channelId, chatId, { signal }),
    enabled: Boolean(teamId && chatId),
  });
}
