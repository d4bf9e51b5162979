/*
 * Loads the stored files of a call and builds one recording from them. The ids on the card pick
 * the files, one query loads the timelines and another the transcripts, and both share a fetcher
 * that depends on where the attachments come from. The recording is built even before anything has
 * arrived, from empty lists, so callers get one at each render and read the flags beside it.
 */
import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { getThreadAttachment } from "@/entities/attachments/api";
import { attachmentKeys } from "@/entities/attachments/cacheKeys";
import { enqueueAttachmentFetch } from "@/entities/attachments/fetchQueue";
import { fetchBlobThroughMediaCache } from "@/entities/attachments/mediaCacheFetch";
import { useAttachmentSourceOverride } from "@/entities/attachments/sourceOverride";
import type { CallCard } from "@/entities/messages/callCard";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { buildCallRecording, type CallRecording } from "./callRecording";
import { mergeCallTimelines, parseCallTimeline, parseCallTranscript } from "./callTimeline";

type FileKind = "timeline" | "transcript";
type FetchFile = (attachmentId: string, signal: AbortSignal) => Promise<Blob>;

const RECORDING_FILES_GC_MS = 600_000;
/**
 * One shared object: a new `{}` at each render would make the memo below build the recording
 * again.
 */
const NO_DURATIONS = {};

interface CallFilesPlace {
  card: CallCard;
  teamId: string;
  threadId: string;
  streamId: string | null;
}

/** A call as its files tell it. */
export function useCallRecordingFiles(
  { card, teamId, threadId, streamId }: CallFilesPlace,
  {
    withTranscripts = false,
    mediaDurations = NO_DURATIONS,
    enabled = true,
  }: { withTranscripts?: boolean; mediaDurations?: Record<string, number>; enabled?: boolean } = {},
): { recording: CallRecording; isLoading: boolean; isError: boolean } {
  const fetchFile = useRecordingFileFetcher(teamId, threadId, streamId);
  // An empty list is what switches a query off, so `enabled` and `withTranscripts` work through
  // the ids alone.
  const timelineIds = enabled ? recordingFileIds(card, "timeline") : [];
  const transcriptIds = enabled && withTranscripts ? recordingFileIds(card, "transcript") : [];
  const timelines = useQuery({
    queryKey: attachmentKeys.callTimelineFiles([threadId, ...timelineIds]),
    ...filesQuery(timelineIds, fetchFile, parseCallTimeline),
  });
  const transcripts = useQuery({
    queryKey: attachmentKeys.callTranscriptFiles([threadId, ...transcriptIds]),
    ...filesQuery(transcriptIds, fetchFile, parseCallTranscript),
  });
  // The missing data is replaced inside the memo, since a fresh `[]` among the dependencies would
  // defeat it. A caller's `mediaDurations` has to keep its identity for the same reason.
  const recording = useMemo(
    () =>
      buildCallRecording({
        card,
        timeline: mergeCallTimelines(timelines.data ?? []),
        transcripts: transcripts.data ?? [],
        mediaDurations,
      }),
    [card, timelines.data, transcripts.data, mediaDurations],
  );
  return {
    recording,
    isLoading: timelines.isLoading || transcripts.isLoading,
    isError: timelines.isError || transcripts.isError,
  };
}

/** The files never change once they are stored. */
const filesQuery = <File>(
  ids: string[],
  fetchFile: FetchFile | null,
  parse: (text: string) => File | null,
) => ({
  // The empty result only satisfies the types: without a fetcher the query is disabled.
  queryFn: ({ signal }: { signal: AbortSignal }) =>
    fetchFile ? fetchRecordingFiles(ids, fetchFile, parse, signal) : [],
  enabled: ids.length > 0 && fetchFile !== null,
  staleTime: Number.POSITIVE_INFINITY,
  gcTime: RECORDING_FILES_GC_MS,
});

/** Always in the same order: they are a key of the cache. */
const recordingFileIds = ({ files }: CallCard, kind: FileKind): string[] =>
  files.flatMap((file) => (file.kind === kind && file.attachmentId ? file.attachmentId : [])).sort();

/**
 * Gives null while there is no way to fetch, which keeps both queries disabled.
 */
function useRecordingFileFetcher(
  teamId: string,
  threadId: string,
  streamId: string | null,
): FetchFile | null {
  const source = useAttachmentSourceOverride();
  const viewerId = useViewerUuid();
  // The override comes before the check of the team, so it works without one, and it goes past the
  // media cache.
  if (source) return (id, signal) => enqueueAttachmentFetch(() => source.fetchBlob(id, { signal }));
  if (!teamId) return null;
  // The key names viewer, team, thread and file, so accounts don't share entries; without a viewer
  // no key is put together. The inner `signal` is the one that the cache passes on, not the
  // query's own.
  return (id, signal) =>
    fetchBlobThroughMediaCache(viewerId && [viewerId, teamId, threadId, id].join(":"), signal, (signal) =>
      enqueueAttachmentFetch(() => getThreadAttachment(teamId, threadId, id, { streamId, signal })),
    );
}

/** One lost file costs that file; an error only when none came. */
async function fetchRecordingFiles<File>(
  ids: readonly string[],
  fetchFile: FetchFile,
  parse: (text: string) => File | null,
  signal: AbortSignal,
): Promise<File[]> {
  // Each file settles by itself and results keep the order of the ids. An error in `parse` counts
  // as a rejection too.
  const results = await Promise.allSettled(
    ids.map(async (id) => parse(await (await fetchFile(id, signal)).text())),
  );
  const failure = results.find((result) => result.status === "rejected");
  // A file that was read but parsed to null counts as fulfilled: one failure beside one null gives
  // an empty list, not an error.
  if (failure && !results.some((result) => result.status === "fulfilled")) throw failure.reason;
  return results.flatMap((result) => (result.status === "fulfilled" && result.value ? result.value : []));
}
