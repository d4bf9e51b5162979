/*
 * Builds the sidebar list in stages: sources from the team's data, items from the sources, then
 * plain previews, then the state of calls. Each stage is memoized apart, so a change in a late one
 * doesn't repeat those before it. Beside that, `usePreviewUpkeep` picks the rows whose preview or
 * mentions are in doubt and hands them to the warm-up hooks. What these find goes to the
 * conversation rows, the module that `rowOf` comes from, and not into the list directly.
 */
import { useMemo } from "react";
import { callPresence } from "@/entities/calls/presence";
import { callKey, useCallStore } from "@/entities/calls/store";
import { useConversationRows } from "@/entities/conversations/rows";
import { useFolderFilter } from "@/entities/folders/folderFilter";
import {
  type MentionNameResolver,
  plainListMarkers,
  replaceMentionTokens,
} from "@/entities/messages/plainText";
import { useTeamStreamsOverview } from "@/entities/streams/chatLists";
import { overviewMentionLookup } from "@/entities/team-overview/mentionNames";
import { useTeamOverview } from "@/entities/team-overview/queries";
import type { OverviewChat, TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { memoByRow } from "@/shared/lib/memoByRow";
import { useNowMs } from "@/shared/lib/react/useNowMs";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { buildSidebarItems } from "./buildSidebarItems";
import type { SidebarItem } from "./items";
import {
  type PreviewRefreshCandidate,
  useChatPreviewsWarmup,
  usePreviewResyncCount,
  useStreamPreviewsWarmup,
} from "./previewWarmup";
import { overviewSources, streamSources } from "./sidebarSources";
import { useStreamListPreviews } from "./useStreamListPreviews";
import { useTeamRooms } from "./useTeamRooms";

export interface SidebarItems {
  /** In the order in which they are shown. */
  items: SidebarItem[];
  /**
   * False for the list of everything, where the active folder is null.
   */
  isFolderActive: boolean;
  /** Whether this workspace has folders at all. */
  isAvailable: boolean;
  isLoading: boolean;
  /**
   * Streams or rooms failed and there are none to show; a failed reload over a filled list does
   * not count.
   */
  isError: boolean;
  /** The service could not reach everything yet. */
  isPartial: boolean;
  retry(): void;
}

/** Without `folder` the one that the viewer has chosen; null is the list of everything. */
export function useSidebarItems(teamId: string | null | undefined, folder?: string | null): SidebarItems {
  const filter = useFolderFilter(teamId, folder);
  const { data: overview, isPending } = useTeamOverview(teamId);
  const streams = useTeamStreamsOverview(teamId);
  const rooms = useTeamRooms(teamId);
  const rowOf = useConversationRows(teamId);
  const { t } = useI18n();

  // Kept apart from the items below because the clock and the rows change more often than these
  // inputs. Until the overview arrives the streams stand alone.
  const sources = useMemo(
    () => ({
      streams: streamSources(streams.data, overview),
      ...(overview && overviewSources(overview, rooms.rooms, t)),
    }),
    [streams.data, overview, rooms.rooms, t],
  );
  const now = useNowMs();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a chat may be muted until now
  const built = useMemo(
    () => buildSidebarItems({ ...sources, ...filter, rowOf }),
    [sources, filter, rowOf, now],
  );
  // Gets the items from before the later stages, so a call that starts or ends makes no new
  // candidates.
  usePreviewUpkeep(teamId, built, overview);
  const plain = useMemo(() => withPlainPreviews(built, overview), [built, overview]);
  const items = useItemsWithCalls(teamId, plain);

  // Only what failed is fetched again; the overview is not part of it.
  const retry = useStableCallback(() => {
    if (streams.isError) void streams.refetch();
    if (rooms.isError) void rooms.refetch();
  });
  const hasFailed = {
    streams: streams.isError && streams.data.length === 0,
    rooms: rooms.isError && rooms.rooms.length === 0,
  };
  return {
    items,
    isFolderActive: filter.activeFolderId !== null,
    isAvailable: filter.isAvailable,
    // Without a connection the first load waits, which the streams don't call loading.
    isLoading: Boolean(teamId) && (isPending || streams.isLoading) && items.length === 0,
    isError: hasFailed.streams || hasFailed.rooms,
    isPartial: overview?.partial === true,
    retry,
  };
}

/** Rows whose last message is not known, or may be an older one, are looked up in the background. */
function usePreviewUpkeep(
  teamId: string | null | undefined,
  items: SidebarItem[],
  overview: TeamOverviewSnapshot | undefined,
): void {
  // `settled` holds back the single stream look-ups until the list of streams has been read, as
  // that may spare many of them.
  const { settled, coveredIds } = useStreamListPreviews(teamId);
  const resyncCount = usePreviewResyncCount(teamId);
  // A covered stream without a preview may just be empty, so asking for it alone would bring
  // nothing new.
  const streamIds = useMemo(
    () =>
      items
        .filter(
          ({ kind, id, previewText }) => kind === "stream" && previewText === null && !coveredIds?.has(id),
        )
        .map(({ id }) => id),
    [items, coveredIds],
  );
  const chats = overview?.chats;
  const candidates = useMemo(
    () => previewRefreshCandidates(items, chats, resyncCount),
    [items, chats, resyncCount],
  );
  useStreamPreviewsWarmup(teamId, streamIds, settled);
  useChatPreviewsWarmup(teamId, candidates);
}

/**
 * A chat can be listed twice, once for its preview and once for mentions; the warm-up remembers
 * the two reasons separately.
 */
function previewRefreshCandidates(
  items: readonly SidebarItem[],
  chats: readonly OverviewChat[] | undefined,
  resyncCount: number,
): PreviewRefreshCandidate[] {
  const found: PreviewRefreshCandidate[] = [];
  for (const item of items) {
    if (item.kind !== "chat") continue;
    const { id, activityTs, unreadCount, previewFromServer, last } = item;
    const candidate = { id, activityTs, unreadCount };
    if (!previewFromServer && last === null) {
      // Timed by activity, so a chat still without a preview is asked for again when something
      // newer happens in it.
      found.push({ ...candidate, reason: "preview", ts: activityTs });
    } else if (!previewFromServer && (last?.at ?? 0) < activityTs) {
      // Timed by the resync count, so newer activity alone doesn't repeat it. With a last message
      // at 50, activity at 100 and count 0 it is asked for once, and again when the count becomes
      // 1.
      found.push({ ...candidate, reason: "lag", ts: resyncCount });
    }
    // If the overview itself answered how many mentions there are, even with zero, the messages
    // need not be read.
    const areMentionsCounted = findRow(chats, id)?.answered.mentions !== undefined;
    if (unreadCount > 0 && !item.isMentioned && !areMentionsCounted) {
      found.push({ ...candidate, reason: "mention", ts: resyncCount });
    }
  }
  return found;
}

const memoPlainItem = memoByRow<SidebarItem>();

function withPlainPreviews(items: SidebarItem[], overview: TeamOverviewSnapshot | undefined): SidebarItem[] {
  const resolveName = overviewMentionLookup(overview);
  // `resolveName` is made anew at each call and would defeat the memo, so the lists behind the
  // names serve as inputs.
  const names = [overview?.users, overview?.apps, overview?.digitalUsers];
  return items.map((item) => memoPlainItem(item, names, () => withPlainPreview(item, resolveName)));
}

function withPlainPreview(item: SidebarItem, resolveName: MentionNameResolver): SidebarItem {
  if (!item.previewText) return item;
  const plain = plainListMarkers(item.previewText);
  const previewText = plain.includes("@") ? replaceMentionTokens(plain, resolveName) : plain;
  // An unchanged item stays the same object, which the memo for calls below is keyed by.
  return previewText === item.previewText ? item : { ...item, previewText };
}

const memoItemInCall = memoByRow<SidebarItem>();

function useItemsWithCalls(teamId: string | null | undefined, items: SidebarItem[]): SidebarItem[] {
  const calls = useCallStore((state) => state.calls);
  const viewerId = useViewerIn(teamId);
  return useMemo(
    () =>
      items.map((item) => {
        const call =
          item.kind === "chat" || item.kind === "thread"
            ? calls[callKey({ teamId, threadId: item.id })]
            : undefined;
        // Rows without a call pass through as they are, so a call renews its own row and no other.
        if (!call) return item;
        const inputs = [call, teamId, viewerId];
        // The spread comes last so that the call's fields win over those of the item.
        return memoItemInCall(item, inputs, () => ({ ...item, ...callPresence(call, { teamId, viewerId }) }));
      }),
    [items, calls, teamId, viewerId],
  );
}
