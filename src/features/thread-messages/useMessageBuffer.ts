import { useQueryClient } from "@tanstack/react-query";
import { type Dispatch, type SetStateAction, useCallback, useEffect, useRef, useState } from "react";
import {
  hasSubSecondPrecision,
  isMoreCompleteThanBase,
  mergeThreadMessages,
} from "@/entities/messages/merge";
import { findRow, type ThreadMessagePages } from "@/entities/messages/pages";
import { findPendingByClientMarker, isUnsent, pickPendingMatch } from "@/entities/messages/pendingMatch";
import type { ThreadMessage } from "@/entities/messages/records";
import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import { keepTrack } from "@/features/playback/mediaPlayerStore";
import type { ThreadScope } from "@/shared/lib/addresses/threadPaths";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { threadMergeBreadcrumb } from "@/shared/lib/diagnostics/threadBreadcrumbs";
import { releaseAttachmentPreviews, releaseReplacedPreviews } from "@/shared/lib/media-cache/objectUrls";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { wireIdsEqual } from "@/shared/lib/wire/wireId";
import { historyWindowOf } from "./historyWindow";

export interface MessageBuffer {
  rows: ThreadMessage[];
  setRows: Dispatch<SetStateAction<ThreadMessage[]>>;
  /** The rows as they are now, also between two renders. */
  rowsRef: { readonly current: ThreadMessage[] };
  applyServerMessage: (message: ThreadMessage, pendingKey?: string | null) => void;
  remove: (messageId: string) => void;
}

interface MessageBufferInputs {
  teamId: string | null | undefined;
  scope: ThreadScope | null;
  adapter: ThreadAdapter;
  buildScope: (threadId: string) => ThreadScope | null;
  cached: ThreadMessagePages | undefined;
}

/** The rows of one screen that its cache can't hold: what is being sent, and what came before the first page. */
export function useMessageBuffer({
  teamId,
  scope,
  adapter,
  buildScope,
  cached,
}: MessageBufferInputs): MessageBuffer {
  const client = useQueryClient();
  const [rows, showRows] = useState<ThreadMessage[]>([]);
  const rowsRef = useRef(rows);
  const setRows = useCallback((next: SetStateAction<ThreadMessage[]>) => {
    rowsRef.current = typeof next === "function" ? next(rowsRef.current) : next;
    showRows(rowsRef.current);
  }, []);

  const threadId = scope?.threadId;
  const shownRef = useRef(`${teamId}|${threadId}`);
  useEffect(() => {
    const shown = `${teamId}|${threadId}`;
    if (shownRef.current === shown) return;
    shownRef.current = shown;
    releaseAttachmentPreviews(rowsRef.current.flatMap(({ attachments }) => attachments));
    setRows([]);
  }, [teamId, threadId, setRows]);

  useEffect(
    () => () => {
      releaseAttachmentPreviews(rowsRef.current.flatMap(({ attachments }) => attachments));
      rowsRef.current = [];
    },
    [],
  );

  /** False when the cache has no place for the message: nothing is loaded yet, or not up to there. */
  const writeToCache = useStableCallback((message: ThreadMessage): boolean => {
    const data = scope && adapter.cache.getThreadMessagesData(client, scope);
    if (!scope || !data) return false;
    const { from, to } = historyWindowOf(adapter.cache.keys.list(scope), data);
    if (message.createdAt > to) return false;
    // News of a message further back than what is loaded come with its page.
    if (message.createdAt >= from || findRow(data, message.id)) {
      adapter.cache.directApplyServerMessage(client, scope, message);
    }
    return true;
  });

  /** The message takes the place of the row that was shown for it, in the cache if that is possible. */
  const replaceRow = useStableCallback((row: ThreadMessage, message: ThreadMessage) => {
    releaseReplacedPreviews(row.attachments, message.attachments);
    keepTrack(row, message);
    const isCached = writeToCache(message);
    setRows((known) => {
      const others = known.filter((other) => other !== row);
      return isCached ? others : [...others, message];
    });
  });

  const applyServerMessage = useStableCallback((message: ThreadMessage, pendingKey?: string | null) => {
    if (threadId && !wireIdsEqual(message.threadId, threadId)) {
      const other = buildScope(message.threadId);
      if (!other) return;
      adapter.cache.prependServerMessageToInactiveThread(client, other, message);
      telemetry.addBreadcrumb({
        category: "thread.outbox",
        message: "server-response written into inactive thread cache",
        level: "info",
        data: { incomingThreadId: message.threadId, activeThreadId: threadId, messageId: message.id },
      });
      return;
    }
    const pending = findConfirmedRow(rowsRef.current, message, pendingKey);
    if (pending) {
      replaceRow(pending, confirmRow(pending, message));
      return;
    }
    const buffered = rowsRef.current.find(({ id }) => id === message.id);
    if (buffered) {
      replaceRow(buffered, mergeThreadMessages(buffered, message));
      return;
    }
    const data = scope && adapter.cache.getThreadMessagesData(client, scope);
    const known = data && findRow(data, message.id);
    if (known && !isMoreCompleteThanBase(known, message)) {
      const reason = "not_more_complete";
      threadMergeBreadcrumb("updated.dropped", { teamId, threadId, messageId: message.id, reason });
      return;
    }
    if (!writeToCache(message)) setRows((others) => [...others, message]);
  });

  const remove = useStableCallback((messageId: string) => {
    const isGone = ({ id, serverId }: ThreadMessage) => id === messageId || serverId === messageId;
    const gone = rowsRef.current.filter(isGone);
    if (gone.length === 0) return;
    releaseAttachmentPreviews(gone.flatMap(({ attachments }) => attachments));
    setRows((known) => known.filter((row) => !isGone(row)));
  });

  // Pages and differences bring messages too, among them those that were sent from here.
  const settle = useStableCallback((data: ThreadMessagePages) => {
    if (rowsRef.current.some(isUnsent)) {
      for (const message of data.pages.flat()) {
        const pending = findConfirmedRow(rowsRef.current, message);
        if (pending) replaceRow(pending, confirmRow(pending, message));
      }
    }
    for (const row of rowsRef.current) {
      if (!isUnsent(row) && writeToCache(row)) {
        setRows((known) => known.filter((other) => other !== row));
      }
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a row that comes back may have been delivered before
  useEffect(() => {
    if (cached) settle(cached);
  }, [cached, rows, settle]);

  return { rows, setRows, rowsRef, applyServerMessage, remove };
}

/** The row that was shown for a message while it was being sent. */
function findConfirmedRow(
  rows: readonly ThreadMessage[],
  message: ThreadMessage,
  pendingKey?: string | null,
): ThreadMessage | undefined {
  const named = pendingKey && rows.find(({ id, clientId }) => id === pendingKey || clientId === pendingKey);
  if (named) return named;
  const marked = rows[findPendingByClientMarker(rows, message)];
  // With a marker of its own the message is no other's, however alike their texts are.
  return marked || pendingKey || message.clientMarkerId ? marked : rows[pickPendingMatch(rows, message)];
}

function confirmRow(row: ThreadMessage, message: ThreadMessage): ThreadMessage {
  const { id, serverId = id } = message;
  // The clock of this device may be wrong, and answers would then stand before what they answer.
  const createdAt = hasSubSecondPrecision(message.createdAt) ? message.createdAt : row.createdAt;
  // A quotation that was refused is gone.
  const past = { error: undefined, missingFiles: undefined, replyQuote: undefined };
  return mergeThreadMessages({ ...row, ...past, id, serverId, createdAt, status: "sent" }, message);
}
