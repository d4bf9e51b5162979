import type { ReplyQuote } from "@/entities/messages/records";
import {
  type ConversationTarget,
  conversationActionPath,
} from "@/shared/lib/addresses/conversationActionPath";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { asRecord } from "@/shared/lib/wire/fields";
import { parseComposerDraft, type ServerComposerDraft } from "./records";

/** Browsers let no larger ones go on when the page is left, and refuse to send them at all: 64 KiB in UTF-8. */
const MAX_KEPT_ALIVE = 20_000;

export async function saveConversationDraft(
  teamId: string,
  target: ConversationTarget,
  {
    text,
    replyMessageId,
    replyQuote,
  }: { text: string; replyMessageId: string | null; replyQuote?: ReplyQuote | null },
  signal?: AbortSignal,
): Promise<ServerComposerDraft | null> {
  const url = `${conversationActionPath(teamId, target)}/composer_draft`;
  const body = {
    text,
    reply_message_id: replyMessageId,
    reply_quote: (replyMessageId && replyQuote) || null,
  };
  const keepalive = JSON.stringify(body).length <= MAX_KEPT_ALIVE;
  const answer = await requestTeam(teamId, url, { method: "PUT", body, signal, keepalive });
  return parseComposerDraft(asRecord(answer)?.data) ?? null;
}

export async function deleteConversationDraft(
  teamId: string,
  target: ConversationTarget,
  signal?: AbortSignal,
): Promise<void> {
  const url = `${conversationActionPath(teamId, target)}/composer_draft`;
  await requestTeam(teamId, url, { method: "DELETE", signal, keepalive: true });
}
