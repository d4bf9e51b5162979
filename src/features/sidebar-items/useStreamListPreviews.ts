import { useQuery } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { conversationKey } from "@/entities/conversations/key";
import { streamRowId } from "@/entities/conversations/rows";
import { listStreams } from "@/entities/streams/api";
import { streamCache } from "@/entities/streams/cache";
import type { ThreadRowMessage } from "@/entities/streams/threadRows";
import { lastMessageOfRow, tellListed } from "./lastMessage";

const PAGE_SIZE = 100;
const MAX_PAGES = 5;

interface StreamListPreviews {
  entries: { streamId: string; message: ThreadRowMessage | null }[];
  /** There are streams that were not read. */
  partial: boolean;
  /** What was seen here since then is newer. */
  fetchedAt: number;
}

/**
 * Reads the last message of each stream once and puts it into the list. `coveredIds` are the streams of which that
 * told everything; null while it told nothing for certain.
 */
export function useStreamListPreviews(teamId: string | null | undefined): {
  settled: boolean;
  coveredIds: ReadonlySet<string> | null;
} {
  const { data, isPending } = useQuery({
    queryKey: streamCache.keys.listPreviews(teamId || "__none__"),
    queryFn: ({ signal }) => fetchStreamListPreviews(teamId ?? "", signal),
    enabled: Boolean(teamId),
    retry: 1,
    refetchOnMount: false,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });

  useEffect(() => {
    if (!data || !teamId) return;
    for (const { streamId, message } of data.entries) {
      const last = message && lastMessageOfRow(message);
      // One that shows no line says nothing of those before it.
      const isKnown = last || !message || message.deleted;
      const key = conversationKey(teamId, streamRowId(streamId));
      if (isKnown) tellListed(key, last, { askedAt: data.fetchedAt });
    }
  }, [data, teamId]);

  return useMemo(
    () => ({
      settled: !isPending,
      coveredIds:
        data && !data.partial
          ? new Set(
              data.entries
                .filter(({ message }) => !message || message.createdAt !== null)
                .map(({ streamId }) => streamId),
            )
          : null,
    }),
    [data, isPending],
  );
}

async function fetchStreamListPreviews(teamId: string, signal?: AbortSignal): Promise<StreamListPreviews> {
  const fetchedAt = Date.now();
  const entries: StreamListPreviews["entries"] = [];
  let partial = false;
  let cursor: string | null = null;
  for (let page = 0; page === 0 || cursor; page++) {
    if (page === MAX_PAGES) return { entries, partial: true, fetchedAt };
    const answer: Awaited<ReturnType<typeof listStreams>> = await listStreams(teamId, {
      limit: PAGE_SIZE,
      cursor,
      signal,
    });
    for (const { id, lastMessage } of answer.items) entries.push({ streamId: id, message: lastMessage });
    partial ||= answer.partial;
    cursor = answer.nextCursor;
  }
  return { entries, partial, fetchedAt };
}
