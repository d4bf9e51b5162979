import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { keepChange, listChanges, type MessageChange } from "@/entities/outbox/messageChanges";
import { afterPageLife, PAGE_ID, startAtEachVisit } from "@/entities/outbox/pageLife";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { unchangedText } from "@/features/send-message/changeTexts";
import { sendDeletion } from "@/features/send-message/deleteMessage";
import { sendCorrection } from "@/features/send-message/editMessage";
import { placeOf } from "@/features/send-message/sendTo";
import { sendWithdrawal } from "@/features/send-message/sendWithdrawal";
import { isAbortError } from "@/shared/lib/async/abort";
import { appToast } from "@/shared/lib/toast";
import { adapterOf } from "./adapterOf";
import { takeUpMessages } from "./takeUpMessages";

/** What the service hadn't heard of when its page went away goes out from here, whatever chat is open. */
export function useLeftChanges(): void {
  const client = useQueryClient();
  // Those of an ended session wait for their writer to sign in again.
  const isSignedIn = useViewerUuid() !== null;
  useEffect(() => {
    if (!isSignedIn) return;
    const stops = [startAtEachVisit(() => takeUpChanges(client)), takeUpMessages(client)];
    return () => stops.forEach((stop) => void stop());
  }, [isSignedIn, client]);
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
  const place = placeOf(client, adapterOf(change), change);
  if (change.kind === "deletion") void sendDeletion(place, change);
  else if (change.kind === "withdrawal") void sendWithdrawal(place, change);
  else {
    sendCorrection(place, change, true).catch((error) => {
      if (!isAbortError(error)) appToast.error(unchangedText(change, error));
    });
  }
}
