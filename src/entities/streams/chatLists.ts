import type { UseQueryResult } from "@tanstack/react-query";
import { useCallback } from "react";
import { type NotificationLevel, notificationModeFromWire } from "@/entities/notifications/records";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import {
  isAdminOrOwner,
  type OverviewStream,
  type TeamOverviewSnapshot,
} from "@/entities/team-overview/records";
import { findRow } from "@/entities/team-overview/rows";
import { findMember } from "@/entities/users/records";
import { useIsViewerPending, useViewerStore } from "@/entities/users/viewerStore";
import type { StreamKey } from "./cache";

/** A stream as the workspace's lists show it. */
export interface TeamStream {
  id: string;
  title: string;
  position: number;
  avatarUrl: string | null;
  notificationType: NotificationLevel;
  /** Also some that were read since: their rows tell. */
  unreadThreads: { id: string; title: string }[];
}

/** The workspace's streams in their order, without its own one. */
export function listTeamStreams({ streams }: Pick<TeamOverviewSnapshot, "streams">): TeamStream[] {
  return streams
    .filter((stream) => !stream.isSystem)
    .sort((a, b) => a.position - b.position)
    .map(toTeamStream);
}

function toTeamStream(stream: OverviewStream): TeamStream {
  return {
    id: stream.id,
    title: stream.title,
    position: stream.position,
    avatarUrl: stream.avatarUrl ?? null,
    notificationType: notificationModeFromWire(stream.notifications.type),
    unreadThreads: (stream.unreadThreads ?? []).map(({ id, name }) => ({ id, title: name })),
  };
}

export function useTeamStreamsQuery(teamId?: string | null): UseQueryResult<TeamStream[]> {
  return useTeamOverviewSelect(teamId, listTeamStreams);
}

/** One stream as the overview has it, which is kept live. */
export function useOverviewStream({ teamId, streamId }: StreamKey): OverviewStream | undefined {
  const select = useCallback(({ streams }: TeamOverviewSnapshot) => findRow(streams, streamId), [streamId]);
  return useTeamOverviewSelect(teamId, select).data;
}

/** The workspace's streams for the signed-in user: nothing is there before it is known who that is. */
export function useTeamStreamsOverview(teamId?: string | null) {
  const viewer = useViewerStore((state) => state.viewer);
  const isViewerPending = useIsViewerPending();
  const select = useCallback(
    (snapshot: TeamOverviewSnapshot) => ({
      data: viewer ? listTeamStreams(snapshot) : [],
      isTeamAdmin: isAdminOrOwner(findMember(snapshot.users, viewer?.uuid)),
    }),
    [viewer],
  );
  const { data, isLoading, isFetched, isError, error, refetch } = useTeamOverviewSelect(teamId, select);
  return {
    data: data?.data ?? NO_STREAMS,
    isTeamAdmin: data?.isTeamAdmin ?? false,
    isLoading: Boolean(teamId) && (isLoading || isViewerPending),
    /** Something has come, if only a failure. */
    isFetched: isFetched && !isViewerPending,
    isError,
    error,
    refetch,
  };
}

const selectSystemStream = ({ streams }: TeamOverviewSnapshot) => {
  const stream = streams.find(({ isSystem }) => isSystem);
  return {
    streamId: stream?.id ?? null,
    notificationType: notificationModeFromWire(stream?.notifications.type),
  };
};

/** The workspace's own stream, to which everybody's calls and settings fall back. */
export function useSystemStreamNotifications(teamId?: string | null) {
  const { data, isLoading } = useTeamOverviewSelect(teamId, selectSystemStream);
  return { streamId: data?.streamId ?? null, notificationType: data?.notificationType ?? "all", isLoading };
}

const NO_STREAMS: TeamStream[] = [];
