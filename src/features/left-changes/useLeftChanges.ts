import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import type { MessagesPlace } from "@/entities/messages/threadAdapter";
import { keepChange, listChanges, type MessageChange } from "@/entities/outbox/messageChanges";
import { afterPageLife, PAGE_ID, startAtEachVisit } from "@/entities/outbox/pageLife";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { unchangedText } from "@/features/send-message/changeTexts";
import { sendDeletion } from "@/features/send-message/deleteMessage";
import { sendCorrection } from "@/features/send-message/editMessage";
import { sendWithdrawal } from "@/features/send-message/withdrawMessage";
import { isAbortError } from "@/shared/lib/async/abort";
import { appToast } from "@/shared/lib/toast";
import { asTeamId, toStreamId, toThreadId } from "@/shared/lib/wire/ids";
import { adapterOf } from "./adapterOf";

/** What was changed on a page that is gone before the service heard of it goes out from here, whatever chat is open. */
export function useLeftChanges(): void {
  const client = useQueryClient();
  // Those of an ended session wait for their writer to sign in again.
  const isSignedIn = useViewerUuid() !== null;
  useEffect(
    () => (isSignedIn ? startAtEachVisit(() => takeUpChanges(client)) : undefined),
    [isSignedIn, client],
  );
}

export function takeUpChanges(client: QueryClient): () => void {
  const watching = new AbortController();
  for (const { kind, messageId, page } of listChanges()) {
    const takeUp = () => {
      // It may have been sent or undone since, or another window has taken it up.
      const change = listChanges().find(
        (left) => left.kind === kind && left.messageId === messageId && left.page === page,
      );
      if (change) send(client, keepChange(change));
    };
    if (page !== PAGE_ID) afterPageLife(page, takeUp, watching.signal).catch(() => {});
  }
  return () => watching.abort();
}

function send(client: QueryClient, change: MessageChange): void {
  const { teamId, threadId, streamId } = change;
  const scope = {
    teamId: asTeamId(teamId),
    threadId: toThreadId(threadId),
    streamId: streamId === null ? null : toStreamId(streamId),
  };
  const place: MessagesPlace = { client, adapter: adapterOf(change), scope };
  if (change.kind === "deletion") void sendDeletion(place, change);
  else if (change.kind === "withdrawal") void sendWithdrawal(place, change);
  else {
    sendCorrection(place, change, true).catch((error) => {
      if (!isAbortError(error)) appToast.error(unchangedText(change, error));
    });
  }
}
