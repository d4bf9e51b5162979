import type { QueryClient } from "@tanstack/react-query";
import { teamOverviewCache } from "@/entities/team-overview/cache";
import { invalidateThrottled } from "@/shared/lib/query/throttledInvalidation";
import { mediaUrlIfSent } from "@/shared/lib/safeUrl";
import { asRecord, asText, withoutAbsent } from "@/shared/lib/wire/fields";
import { toStreamId } from "@/shared/lib/wire/ids";
import type { Stream } from "./records";

export interface StreamKey {
  teamId: string;
  streamId: string | number;
}

interface ThrottleOptions {
  throttle?: "short" | "long";
}

const keys = {
  single: ({ teamId, streamId }: StreamKey) => ["stream", teamId, toStreamId(streamId)] as const,
  settings: ({ teamId, streamId }: StreamKey) => ["stream-settings", teamId, toStreamId(streamId)] as const,
  savedFilters: ({ teamId, streamId }: StreamKey) =>
    ["stream-saved-filters", teamId, toStreamId(streamId)] as const,
  /** The last message of each stream, for the sidebar. */
  listPreviews: (teamId: string) => ["stream-list-previews", teamId] as const,
  /** The chats of a stream that were active last, for the sidebar's deck. */
  deckTop: ({ teamId, streamId }: StreamKey) => ["stream-deck-top", teamId, toStreamId(streamId)] as const,
};

/** After somebody left, the service needs a moment to find the message that is the newest now. */
const PREVIEWS_SETTLE_MS = 3000;

export const streamCache = {
  keys,

  /** Also where the workspace lists its streams. */
  applyStreamPatch(client: QueryClient, key: StreamKey, patch: Partial<Stream>): void {
    client.setQueryData<Stream>(keys.single(key), (stream) => stream && { ...stream, ...patch });
    const { title, position, avatar_url } = patch;
    const inList = withoutAbsent({ title, position, avatar_url });
    teamOverviewCache.applyStreamPatch(client, { teamId: key.teamId }, key.streamId, inList, {
      preserveUpdatedAt: true,
    });
  },

  /** What "stream_updated" tells of the stream's name and picture; false when it tells neither. */
  applyStreamUpdatedPayload(client: QueryClient, key: StreamKey, payload: unknown): boolean {
    const wire = asRecord(payload);
    const patch = withoutAbsent({
      title: asText(wire?.title) ?? undefined,
      avatar_url: mediaUrlIfSent(wire?.avatar_url),
    });
    if (Object.keys(patch).length === 0) return false;
    streamCache.applyStreamPatch(client, key, patch);
    return true;
  },

  removeStream(client: QueryClient, key: StreamKey): void {
    client.removeQueries({ queryKey: keys.single(key), exact: true });
    client.removeQueries({ queryKey: keys.settings(key), exact: true });
    teamOverviewCache.removeStream(client, { teamId: key.teamId }, key.streamId);
  },

  invalidateStream: (client: QueryClient, key: StreamKey, options?: ThrottleOptions) =>
    invalidateThrottled(client, keys.single(key), options),
  invalidateListPreviews: (client: QueryClient, teamId: string, options?: ThrottleOptions) =>
    invalidateThrottled(client, keys.listPreviews(teamId), options),

  refreshListPreviewsAfterLeave(client: QueryClient, teamId: string): void {
    const refresh = () => void client.invalidateQueries({ queryKey: keys.listPreviews(teamId) });
    refresh();
    setTimeout(refresh, PREVIEWS_SETTLE_MS);
  },
};
