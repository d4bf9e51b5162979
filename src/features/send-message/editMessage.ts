import { threadMessagesCache } from "@/entities/message-pages/cache";
import type { ThreadMessage } from "@/entities/messages/records";
import { toFieldText } from "@/entities/messages/text";
import { type MessagesPlace, messagesTopicOf } from "@/entities/messages/threadAdapter";
import { ConcurrentEditYieldedError, OutdatedEditError } from "@/entities/outbox/errors";
import { threadDetailsCache } from "@/entities/threads/cache";
import { fetchMessage } from "@/features/thread-messages/fetchMessage";
import { postRealtimeBroadcast } from "@/features/thread-messages/realtimeBroadcast";
import { runInTurn } from "@/shared/lib/async/runInTurn";
import { threadMergeBreadcrumb } from "@/shared/lib/diagnostics/threadBreadcrumbs";
import { NoAnswerError } from "@/shared/lib/http/answer";
import { isBrowserOffline } from "@/shared/lib/platform/useIsOnline";
import { sendOnline } from "@/shared/lib/platform/waitForOnline";
import { findCachedMessage, findSentMessage } from "./findSentMessage";
import { authorFields } from "./sendMutation";

interface Edit {
  id: string;
  text: string;
  /** What the message said when it was corrected without a network. */
  offlineBase?: string;
}

/** Messages with an edit that isn't saved yet. The next one can't go before it, but must be seen. */
const waiting = new Set<string>();

/** The edits of one message take turns: the service would keep the one that comes last. */
export function editMessage(place: MessagesPlace, messageId: string, text: string): Promise<void> {
  // Whoever began to correct it while it was being sent knows it by its client id.
  const id = findSentMessage(place, messageId)?.id ?? messageId;
  const offlineBase = isBrowserOffline() ? findCachedMessage(place, id)?.text : undefined;
  if (waiting.has(id)) threadMessagesCache.applyEdit(place.client, place.scope, id, { text });
  return runInTurn(`edit|${id}`, (_, signal) => saveEdit(place, { id, text, offlineBase }, signal));
}

/** At once on screen; back again when the service refuses, unless somebody else has changed it by then. */
async function saveEdit(place: MessagesPlace, edit: Edit, signal: AbortSignal): Promise<void> {
  const { client, adapter, scope } = place;
  const { id: messageId, text } = edit;

  const base = findCachedMessage(place, messageId);
  const editedAt = Date.now();
  threadMessagesCache.applyEdit(client, scope, messageId, { text, updatedAt: editedAt });
  let edited: ThreadMessage;
  try {
    waiting.add(messageId);
    const save = async (isLast: boolean) => {
      try {
        await refuseOutdated(place, edit, signal);
        return await adapter.editMessage(scope, messageId, text);
      } catch (error) {
        if (isLast || !(error instanceof NoAnswerError)) throw error;
        return null;
      }
    };
    edited = await sendOnline(save, signal);
  } catch (error) {
    if (base && !(error instanceof OutdatedEditError)) rollBack(place, base, { messageId, editedAt });
    throw error;
  } finally {
    waiting.delete(messageId);
  }
  threadMessagesCache.applyEdit(client, scope, messageId, editPatchFromServer(edited));
  if (edited.text) {
    const serverId = edited.serverId ?? edited.id;
    adapter.sideEffects?.onMessageEdited?.(client, scope, serverId, edited.text);
  }
  if (!scope.teamId) return;
  postRealtimeBroadcast({
    topic: messagesTopicOf(place),
    event: "thread_message_updated",
    payload: {
      thread_id: scope.threadId,
      id: edited.id,
      text: edited.text,
      type: edited.type,
      created_date: edited.createdAt,
      updated_date: edited.updatedAt ?? Date.now(),
      ...authorFields(edited),
    },
  });
  refreshTags(place, base?.text, text);
}

/** Nobody hears without a network what other devices do to the message. */
async function refuseOutdated(place: MessagesPlace, edit: Edit, signal: AbortSignal): Promise<void> {
  if (edit.offlineBase === undefined) return;
  const newest = await fetchMessage(place, edit.id, signal);
  // An earlier try may have arrived, and only its answer was lost.
  const wordsOf = (text: string) => toFieldText(text).trim();
  const expected = [edit.offlineBase, edit.text].map(wordsOf);
  if (!newest || expected.includes(wordsOf(newest.text))) return;
  threadMessagesCache.applyEdit(place.client, place.scope, edit.id, editPatchFromServer(newest));
  throw new OutdatedEditError();
}

/** The service gathers the tags of a thread from its texts. */
export function refreshTags({ client, scope }: MessagesPlace, ...texts: (string | undefined)[]): void {
  if (scope.teamId && texts.some((text) => text?.includes("#")))
    threadDetailsCache.refetchSoon(client, scope);
}

function rollBack(
  place: MessagesPlace,
  base: ThreadMessage,
  { messageId, editedAt }: { messageId: string; editedAt: number },
): void {
  const { client, scope } = place;
  const current = findCachedMessage(place, messageId);
  if (current?.updatedAt === editedAt) {
    const { text, updatedAt } = base;
    threadMessagesCache.applyEdit(client, scope, messageId, { text, updatedAt });
    return;
  }
  const reason = current ? "concurrent_update" : "row_missing";
  threadMergeBreadcrumb("rollback_yielded", { ...scope, messageId, reason });
  if (current) throw new ConcurrentEditYieldedError(messageId, current);
}

/** Without reactions and reads: events may have told of later ones. */
function editPatchFromServer(edited: ThreadMessage): Partial<ThreadMessage> {
  const { text, updatedAt, attachments, pinnedAt } = edited;
  return { text, updatedAt, attachments, ...(pinnedAt !== undefined && { pinnedAt }) };
}
