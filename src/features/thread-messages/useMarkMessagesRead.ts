import { useCallback, useEffect, useRef } from "react";
import type { ThreadAdapter } from "@/entities/messages/threadAdapter";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { isDocumentVisible, useDocumentVisible } from "@/shared/lib/page-lifecycle/useDocumentVisible";
import { readAckReasonLower } from "@/shared/lib/realtime/pushResults";
import type { PushEvent, PushResult } from "@/shared/lib/realtime/topicEvents";
import { sessionIdentityKey } from "@/shared/lib/session/identity";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { stashReadIds, takeReadIdsStash } from "./readIdsStash";

/** True: nothing is left to do. `refresh` reports ids again that were reported before. */
export type MarkMessagesRead = (ids: string[], options?: { refresh?: boolean }) => Promise<boolean>;

interface MarkReadInputs {
  threadId: string | null | undefined;
  adapter: ThreadAdapter;
  /** The service may hear of it only when the line is back; until then the thread opens behind what was read. */
  showRead: (threadId: MarkReadInputs["threadId"], ids: readonly string[]) => void;
}

/** Tells the service what the viewer has seen: each message once, and only while he can see the page. */
export function useMarkMessagesRead(
  { threadId, adapter, showRead }: MarkReadInputs,
  {
    messageTopic,
    pushEvent,
    joinCount,
  }: { messageTopic: string | null; pushEvent: PushEvent; joinCount: number },
): { markMessagesRead: MarkMessagesRead } {
  /** What the service knows, or will never take. */
  const acknowledged = useRef(new Set<string>());
  const underWay = useRef(new Set<string>());
  const shownTopic = useRef<string>(null);
  const thread = normalizeWireId(threadId);

  useEffect(() => {
    shownTopic.current = messageTopic;
    return () => {
      shownTopic.current = null;
    };
  }, [messageTopic]);

  const joins = useRef({ thread, joinCount });
  useEffect(() => {
    const before = joins.current;
    joins.current = { thread, joinCount };
    if (before.thread === thread && joinCount <= before.joinCount) return;
    // An answer that is still to come belongs to the sets of before.
    acknowledged.current = new Set();
    underWay.current = new Set();
  }, [thread, joinCount]);

  // Each topic has its own function: who leaves a thread reports the rest when the next one is already shown.
  const report = async (ids: string[], { refresh = false } = {}) => {
    const topic = messageTopic;
    const [known, sending] = [acknowledged.current, underWay.current];
    if (!topic || ids.length === 0) return false;
    const due = refresh ? ids : ids.filter((id) => !known.has(id) && !sending.has(id));
    if (due.length === 0) return true;
    if (!isDocumentVisible()) {
      const details = { path: "readState.stash", threadId, count: due.length };
      diagnosticsLog.realtime("markRead.gated.hidden", details);
      stashReadIds(topic, due);
      return false;
    }

    showRead(threadId, due);
    const account = sessionIdentityKey();
    for (const id of due) sending.add(id);
    const result = await adapter.commands
      .markRead(pushEvent, topic, due)
      .catch((error: unknown): PushResult => {
        const details = { threadId, idsCount: due.length, error: String(error) };
        diagnosticsLog.realtime("markRead.push.threw", details);
        return { topic, event: "read_message", status: "timeout" };
      });
    for (const id of due) sending.delete(id);

    const left = idsLeftToRead(due, result, threadId);
    const isLeft = new Set(left);
    for (const id of due) if (!isLeft.has(id)) known.add(id);
    // While the topic is on screen, whoever reported the ids tries again.
    if (left.length > 0 && shownTopic.current !== topic) {
      diagnosticsLog.realtime("markRead.orphaned.stashed", { threadId, count: left.length });
      stashUnlessSignedOut(account, topic, left);
    }
    return left.length === 0;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: all else is the topic's own or never changes
  const markMessagesRead = useCallback<MarkMessagesRead>(report, [messageTopic, adapter]);

  const isVisible = useDocumentVisible();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a topic that was joined again may take them now
  useEffect(() => {
    if (!messageTopic || !isVisible) return;
    const ids = takeReadIdsStash(messageTopic);
    if (ids.length === 0) return;
    const account = sessionIdentityKey();
    void markMessagesRead(ids).then((isDone) => {
      if (!isDone) stashUnlessSignedOut(account, messageTopic, ids);
    });
  }, [messageTopic, markMessagesRead, joinCount, isVisible]);

  return { markMessagesRead };
}

/** An answer may come when somebody else has signed in, who has not read these. */
function stashUnlessSignedOut(account: string, topic: string, ids: string[]): void {
  if (account === sessionIdentityKey()) stashReadIds(topic, ids);
}

/** What must be reported again after this answer. */
function idsLeftToRead(ids: string[], { status, payload }: PushResult, threadId: unknown): string[] {
  const failed = readAckFailedIds(payload);
  if (failed.length > 0) {
    const counts = { failedCount: failed.length, idsCount: ids.length };
    diagnosticsLog.realtime("markRead.failed_ids", { threadId, status, ...counts });
  }
  if (status === "ack_ok") return failed;
  if (status !== "ack_error") return ids;
  const reason = readAckReasonLower(payload);
  const [firstId = ""] = ids;
  diagnosticsLog.realtime("markRead.ack_error", {
    threadId,
    reason,
    idsCount: ids.length,
    firstId: String(firstId).slice(0, 12),
    firstIdType: typeof firstId,
  });
  if (reason === "invalid_payload") {
    telemetry.withScope((scope) => {
      scope.setLevel("error");
      scope.setTag("path", "markRead");
      scope.setExtras({ threadId, idsCount: ids.length });
      telemetry.captureMessage("ws.invalid_payload.read_message");
    });
  }
  return reason === "access_denied" || reason === "invalid_payload" ? [] : ids;
}

function readAckFailedIds(payload: unknown): string[] {
  const answer = asRecord(payload);
  const failed = [answer?.failed_ids, asRecord(answer?.response)?.failed_ids].find(Array.isArray);
  return parseList(failed, (id) => (typeof id === "string" && id ? id : null));
}
