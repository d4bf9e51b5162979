import { useRef, useState } from "react";
import { buildCardActionBlock } from "@/entities/messages/cardBlocks";
import { randomId } from "@/shared/lib/randomId";
import { type CardAnswerResult, useCardHost } from "./cardHost";

/** Sends the answers to one card, one at a time. */
export function useCardActionSender(messageId: string) {
  const { sendAction } = useCardHost();
  const [pendingActionId, setPendingActionId] = useState<string | null>(null);
  const isSending = useRef(false);
  /** What has failed, by the id of the action: the service may have got it all the same. */
  const tried = useRef(new Map<string, { text: string; marker: string }>());

  async function send(actionId: string, fields?: Record<string, string>): Promise<CardAnswerResult> {
    if (!sendAction || isSending.current) return "failed";
    isSending.current = true;
    setPendingActionId(actionId);
    try {
      const text = buildCardActionBlock({ msg: messageId, id: actionId, f: fields });
      const before = tried.current.get(actionId);
      const marker = before?.text === text ? before.marker : randomId("card");
      tried.current.set(actionId, { text, marker });
      const result = await sendAction(text, messageId, marker);
      if (result === "accepted") tried.current.delete(actionId);
      return result;
    } finally {
      isSending.current = false;
      setPendingActionId(null);
    }
  }
  return { send, pendingActionId, canSend: sendAction !== undefined };
}
