import { useMemo } from "react";
import {
  createThreadMessage,
  createThreadMessageComplaint,
  deleteThreadMessage,
  deleteThreadMessageAttachment,
  getThreadDifference,
  getThreadMessages,
  getThreadMessagesPage,
  type PostAttachment,
  type ThreadRequestOptions,
  updateThreadMessage,
} from "@/entities/messages/api";
import { mapDtoToThreadMessage, parseThreadMessage, type ThreadMessage } from "@/entities/messages/records";
import type {
  AdapterSendInput,
  MessagesDifference,
  ThreadAdapter,
  ThreadSubscription,
  ThreadSubscriptionOptions,
} from "@/entities/messages/threadAdapter";
import { threadDetailsCache } from "@/entities/threads/cache";
import { isLargeUploadFile } from "@/entities/uploads/isLargeUploadFile";
import type { PreparedAttachments } from "@/entities/uploads/prepareMessageAttachments";
import { supportsLargeUploads } from "@/entities/uploads/support";
import { offers } from "@/shared/config/contours";
import type { ThreadResource, ThreadScope } from "@/shared/lib/addresses/threadPaths";
import { threadMessagesTopicFor } from "@/shared/lib/addresses/topics";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { ApiError } from "@/shared/lib/http/ApiError";
import { translate } from "@/shared/lib/i18n/translate";
import { randomId } from "@/shared/lib/randomId";
import { loadAfterStart } from "@/shared/lib/react/afterStart";
import type { PushEvent } from "@/shared/lib/realtime/topicEvents";
import { useTeamSocketTopic } from "@/shared/lib/realtime/useTeamSocketTopic";
import { appToast } from "@/shared/lib/toast";
import { asNumber, asRecord, asText, parseList, toIdString } from "@/shared/lib/wire/fields";
import { asMessageId, asTeamId, type ThreadId, toThreadId } from "@/shared/lib/wire/ids";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { createBridgeDialogPushEvent } from "./bridgeDialogPush";
import { CHAT_EVENT_INTENTS, parseThreadIntent, THREAD_EVENT_INTENTS } from "./intents";

const largeUploads = loadAfterStart(() => import("@/entities/uploads/prepareMessageAttachments"));

/** A service that always names one more page must not keep the client asking. */
const DIFFERENCE_EXTRA_PAGES = 8;
/** The newest come first, and a jump goes to the oldest. */
const ONLY_IDS_LIMIT = 100;

/** The one for `resource`; threads of streams are the usual case. */
export function pickThreadAdapter(resource: ThreadResource): ThreadAdapter {
  return ADAPTERS[resource] ?? ADAPTERS.thread;
}

function createTeamThreadAdapter(resource: ThreadResource): ThreadAdapter {
  const intents = resource === "chat" ? CHAT_EVENT_INTENTS : THREAD_EVENT_INTENTS;
  const placeOf = ({ streamId }: ThreadScope, { signal }: { signal?: AbortSignal } = {}) => ({
    resource,
    streamId,
    signal,
  });
  const complain = (scope: ThreadScope, messageId: string, reason: string) =>
    createThreadMessageComplaint(scope.teamId, scope.threadId, messageId, { reason }, placeOf(scope));

  return {
    resource,
    topics: { body: (threadId, streamId) => threadMessagesTopicFor(resource, threadId, streamId) },
    resolveIntent: (event) => intents.get(event) ?? null,
    parse: parseThreadIntent,
    asChatId: toThreadId,
    commands: {
      async markRead(pushEvent, topic, ids) {
        const named = ids.filter((id) => id !== null && id !== undefined && id !== "").map(String);
        if (named.length === 0) return { topic, event: "read_message", status: "ack_ok" };
        return pushEvent(topic, "read_message", { ids: named });
      },
      async pin(scope, messageId, pin, signal) {
        const { teamId, threadId } = scope;
        const answer = await updateThreadMessage(
          teamId,
          threadId,
          messageId,
          { pin },
          placeOf(scope, { signal }),
        );
        return { pinnedAt: asNumber(answer.pinned_date) };
      },
      react: (pushEvent, topic, { id, emoji, op }) =>
        // The chat may have been left long before the network came back.
        pushEvent(
          topic,
          `${op}_message_reaction`,
          { req_id: randomId("req"), id, reaction: emoji },
          { joins: true },
        ),
      removeFile: (scope, messageId, fileId) =>
        deleteThreadMessageAttachment(scope.teamId, scope.threadId, messageId, fileId, placeOf(scope)),
      get complain() {
        return offers("complaints") ? complain : undefined;
      },
    },
    historyPageSize: 100,

    async fetchPage(scope, { limit, cursor, opaqueCursor, onNextCursor }, options) {
      const query = opaqueCursor
        ? { limit, cursor: opaqueCursor }
        : { limit, before_message_id: cursor || undefined };
      try {
        const rows = await getThreadMessages(scope.teamId, scope.threadId, query, {
          ...placeOf(scope, options),
          onNextCursor,
        });
        return toMessages(rows, scope.threadId);
      } catch (error) {
        if (!(cursor || opaqueCursor) || !isHistoryCursorGone(error)) throw error;
        telemetry.addBreadcrumb({
          category: "realtime",
          message: "thread.fetchPage: курсор истории не найден на сервере",
          level: "warning",
          data: { threadId: scope.threadId, cursor: opaqueCursor || cursor },
        });
        onNextCursor?.(null);
        return [];
      }
    },
    async fetchForwardPage(scope, query, options) {
      const page = await getThreadMessagesPage(scope.teamId, scope.threadId, query, placeOf(scope, options));
      return {
        messages: toMessages(page.items, scope.threadId),
        newerCursor: page.nextCursor,
        olderCursor: page.prevCursor,
      };
    },
    async fetchAroundPage(scope, query, options) {
      const page = await getThreadMessagesPage(scope.teamId, scope.threadId, query, placeOf(scope, options));
      return {
        messages: toMessages(page.items, scope.threadId),
        olderCursor: page.nextCursor,
        newerCursor: page.prevCursor ?? null,
        anchorId: page.anchorId,
      };
    },
    async fetchOnlyIds(scope, only, options) {
      const query = { limit: ONLY_IDS_LIMIT, only };
      const rows = await getThreadMessages(scope.teamId, scope.threadId, query, placeOf(scope, options));
      return parseList(rows, (row) => toIdString(asRecord(row)?.id));
    },
    fetchDifference: (scope, afterSequence, { limit, signal }) =>
      fetchDifference(scope, afterSequence, limit, placeOf(scope, { signal })),

    supportsLargeUploads,
    sendMessage: (scope, input) => sendMessage(scope, input, resource),
    async editMessage(scope, messageId, text) {
      const { teamId, threadId } = scope;
      const answer = await updateThreadMessage(teamId, threadId, messageId, { text }, placeOf(scope));
      return mapDtoToThreadMessage(answer, threadId);
    },
    deleteMessage: (scope, messageId) =>
      deleteThreadMessage(scope.teamId, scope.threadId, messageId, placeOf(scope)),

    fallbackAddedMessageId(payload) {
      const wire = asRecord(payload);
      const places = [asRecord(wire?.last_message), asRecord(wire?.message), wire];
      const id = places.map((place) => asText(place?.id)).find((found) => found !== null);
      return id === undefined || id === null ? null : asMessageId(id);
    },
    sideEffects: {
      onPinned: (client, scope) => threadDetailsCache.refetchSoon(client, scope),
      onUnpinned: (client, scope, removeId) =>
        threadDetailsCache.applyPinnedListPatch(client, scope, { removeId }),
      onMessageEdited: threadDetailsCache.applyPinnedMessageText,
      onMessageRemoved: (client, scope, removeId) =>
        threadDetailsCache.applyPinnedListPatch(client, scope, { removeId }),
    },
    useSubscribe: useThreadTopicSubscription,
  };
}

function useThreadTopicSubscription({
  scope,
  topic,
  enabled,
  token,
  onMessage,
}: ThreadSubscriptionOptions): ThreadSubscription {
  const { pushEvent, isTopicReady, joinCount, deliveryGapCount } = useTeamSocketTopic({
    teamId: scope?.teamId ?? asTeamId("no-team"),
    topic,
    enabled,
    token,
    onMessage,
  });
  return { pushEvent, isTopicReady, joinCount, deliveryGapCount };
}

function useBridgeDialogSubscription(options: ThreadSubscriptionOptions): ThreadSubscription {
  const teamId = options.scope?.teamId;
  const pushEvent = useMemo<PushEvent>(() => createBridgeDialogPushEvent(teamId), [teamId]);
  return { ...useThreadTopicSubscription(options), pushEvent };
}

const ADAPTERS: Record<ThreadResource, ThreadAdapter> = {
  thread: createTeamThreadAdapter("thread"),
  chat: createTeamThreadAdapter("chat"),
  bridge_dialog: {
    ...createTeamThreadAdapter("bridge_dialog"),
    useSubscribe: useBridgeDialogSubscription,
  },
};

async function fetchDifference(
  { teamId, threadId }: ThreadScope,
  after_sequence: number,
  limit: number,
  options: ThreadRequestOptions,
): Promise<MessagesDifference> {
  let answer = await getThreadDifference(teamId, threadId, { after_sequence, limit }, options);
  const rows = [...answer.messages];
  for (let page = 0; page < DIFFERENCE_EXTRA_PAGES; page++) {
    const cursor = answer.next_cursor;
    if (!cursor || answer.too_far_behind) break;
    answer = await getThreadDifference(teamId, threadId, { after_sequence, limit, cursor }, options);
    rows.push(...answer.messages);
  }
  return {
    messages: parseList(rows, (row) => parseChange(row, threadId)),
    headSequence: answer.head_sequence,
    tooFarBehind: answer.too_far_behind,
  };
}

/** Of a deleted message the service only says its id and its place. */
function parseChange(row: unknown, threadId: ThreadId): ThreadMessage | null {
  const wire = asRecord(row);
  if (wire?.deleted !== true) return parseThreadMessage(row, threadId);
  const gone = parseThreadMessage({ id: wire.id, sequence: wire.sequence, created_date: 0 }, threadId);
  return gone && { ...gone, deleted: true };
}

async function sendMessage(
  scope: ThreadScope,
  input: AdapterSendInput,
  resource: ThreadResource,
): Promise<ThreadMessage | null> {
  const { teamId, threadId, streamId } = scope;
  const { text, type, audience, clientId, publishedChannelThreads, signal } = input;
  const { attachments, onPosted, onPostProgress } = await prepareAttachments(scope, input, resource);
  const result = await createThreadMessage(
    teamId,
    threadId,
    {
      text,
      type,
      audience,
      clientId,
      publishedChannelThreads,
      attachments,
      stickerId: input.sticker?.id,
      repliedMessageId: input.replyToId,
      replyQuote: input.replyQuote,
      forwardedMessageId: input.forwardedMessageId,
    },
    { resource, streamId, signal, onUploadProgress: onPostProgress },
  );
  onPosted?.();

  if (result.kind === "message") {
    const got = asText(result.message.type);
    if (type && got !== type) {
      console.error("[teamThreadAdapter] сервер записал другой type сообщения", {
        sent: type,
        got,
        threadId,
      });
    }
    return mapDtoToThreadMessage(result.message, threadId);
  }
  if (result.oldThreadId && normalizeWireId(result.oldThreadId) !== threadId) {
    console.warn("[teamThreadAdapter] POST вернул old_thread_id ≠ запрошенному", {
      requested: threadId,
      old: result.oldThreadId,
    });
  }
  if (result.errorInfo) appToast.error(translate("Часть публикаций сообщения не удалась"));
  return null;
}

async function prepareAttachments(
  { teamId, threadId, streamId }: ThreadScope,
  { attachments = [], clientId = "", signal, onUploadProgress }: AdapterSendInput,
  resource: ThreadResource,
): Promise<PreparedAttachments> {
  if (supportsLargeUploads() && attachments.some(({ file }) => isLargeUploadFile(file))) {
    const { prepareMessageAttachments } = await largeUploads.load();
    const target = { teamId, threadId, resource, streamId };
    return prepareMessageAttachments({
      attachments,
      target,
      clientId,
      signal,
      onProgress: onUploadProgress,
    });
  }
  const files = attachments.map(
    ({ file, type }): PostAttachment => ({ file, kind: type === "media" ? "MEDIA" : "FILE" }),
  );
  return { attachments: files, onPostProgress: onUploadProgress };
}

/** Then the history ends there. */
function isHistoryCursorGone(error: unknown): boolean {
  if (!(error instanceof ApiError)) return false;
  const { status, errorCode } = error;
  return (
    (status === 404 && errorCode === "MESSAGE_NOT_FOUND") ||
    (status === 400 && errorCode === "INVALID_CURSOR")
  );
}

const toMessages = (rows: readonly unknown[], threadId: ThreadId) =>
  parseList(rows, (row) => parseThreadMessage(row, threadId));
