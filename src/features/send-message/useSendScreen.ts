import { useEffect, useEffectEvent, useState } from "react";
import { isUnsent } from "@/entities/messages/pendingMatch";
import { releaseAttachmentPreviews } from "@/shared/lib/media-cache/objectUrls";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { completeCorrection } from "./correctUnsent";
import { findSentMessage } from "./findSentMessage";
import { buildOptimisticRow, filesOf, insertOptimisticRow, stateOf } from "./optimisticRows";
import { startAtEachVisit } from "./pageLife";
import type { SendPlace } from "./sendParams";
import { closeSendScreen, openSendScreen, type SendScreen, screensOf } from "./sendScreens";
import {
  changeUnsent,
  isCardAnswer,
  recoverFromOutbox,
  restoreText,
  settleUnsent,
  type UnsentMessage,
  unsentOf,
} from "./unsentMessages";
import type { SendBuffer } from "./useThreadMessageMutations";

/** Shows the unsent messages of a conversation, those too that an earlier screen or another page has left. */
export function useSendScreen(
  place: SendPlace | null,
  buffer: SendBuffer,
): { findShown: (clientId: string) => UnsentMessage | undefined } {
  const { viewer, viewerId, viewerFallbackId, realtimeMessagesRef } = buffer;
  const [shown] = useState(() => new Map<string, UnsentMessage>());

  const findRow = (clientId: string) =>
    realtimeMessagesRef.current.find(
      (row) => isUnsent(row) && (row.id === clientId || row.clientId === clientId),
    );
  const nextTime = () => buffer.getNextOptimisticCreatedAt(realtimeMessagesRef.current);

  const update = useStableCallback<Parameters<SendScreen["update"]>, void>(
    (message, { hasOtherFiles = false, createdAt = nextTime() } = {}) => {
      const row = findRow(message.clientId);
      if (!row) return;
      shown.set(message.clientId, message);
      message.createdAt = createdAt;
      const { text, replyToId } = message.params;
      const next = { ...row, text, ...stateOf(message), ...(hasOtherFiles && filesOf(message)), createdAt };
      // The service has refused it as a reply, and the sent message would inherit this from its row.
      if (!replyToId) next.replyToId = null;
      if (hasOtherFiles) releaseAttachmentPreviews(row.attachments);
      buffer.setRealtimeMessages((rows) => rows.map((other) => (other === row ? next : other)));
    },
  );
  const add = useStableCallback<Parameters<SendScreen["add"]>, void>((message, createdAt = nextTime()) => {
    if (findRow(message.clientId)) {
      update(message, { createdAt });
      return;
    }
    shown.set(message.clientId, message);
    message.createdAt = createdAt;
    const author = { id: viewerId ?? viewerFallbackId, name: viewer?.name, avatarUrl: viewer?.avatar_url };
    const row = buildOptimisticRow(message, { author, streamId: place?.streamId ?? null, createdAt });
    buffer.setRealtimeMessages((rows) => insertOptimisticRow(rows, row));
  });
  const remove = useStableCallback((clientId: string) => {
    shown.delete(clientId);
    buffer.removeRealtimeMessage(clientId);
  });
  const applyServerMessage = useStableCallback(buffer.applyServerMessage);
  const [screen] = useState<SendScreen>({ add, update, remove, applyServerMessage });

  const teamId = place?.scope.teamId ?? "";
  const threadId = place?.scope.threadId;
  useEffect(() => {
    if (!threadId) return;
    const conversation = { teamId, threadId };
    openSendScreen(conversation, screen);
    return () => {
      closeSendScreen(conversation, screen);
      shown.clear();
    };
  }, [teamId, threadId, screen, shown]);

  const restore = useEffectEvent((message: UnsentMessage) => {
    if (!place || isCardAnswer(message) || shown.has(message.clientId)) return;
    // Its answer was lost.
    if (findSentMessage(place, message.clientId)) {
      settleUnsent(message, "sent");
      void completeCorrection(message);
      return;
    }
    if (message.phase === "failed") changeUnsent(message, { error: restoreText(message) });
    add(message, message.createdAt);
  });
  const restoreAll = useEffectEvent((signal: AbortSignal) => {
    if (!place) return;
    for (const message of unsentOf(place.scope.teamId, place.scope.threadId)) restore(message);
    const onFilesRestored = (message: UnsentMessage) => {
      for (const { update } of screensOf(message)) {
        update(message, { hasOtherFiles: true, createdAt: message.createdAt });
      }
    };
    recoverFromOutbox(place, { onRecovered: restore, onFilesRestored }, signal);
  });
  const hasViewer = viewer !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each conversation
  useEffect(() => {
    if (!hasViewer) return;
    return startAtEachVisit(() => {
      const watching = new AbortController();
      const stop = () => watching.abort();
      restoreAll(watching.signal);
      // A page that is loaded anew in another window takes up its own.
      window.addEventListener("blur", stop, { signal: watching.signal });
      return stop;
    });
  }, [teamId, threadId, hasViewer]);

  // An event can bring the message before the answer to its own request, or in its place.
  useEffect(() => {
    for (const [clientId, message] of shown) {
      if (findRow(clientId)) continue;
      shown.delete(clientId);
      settleUnsent(message, "sent");
      void completeCorrection(message);
    }
  });

  return { findShown: (clientId) => shown.get(clientId) };
}
