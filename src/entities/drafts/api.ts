import type { ReplyQuote } from "@/entities/messages/records";
import {
  type ConversationTarget,
  conversationActionPath,
} from "@/shared/lib/addresses/conversationActionPath";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { asRecord } from "@/shared/lib/wire/fields";
import { parseComposerDraft, type ServerComposerDraft } from "./records";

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
  const answer = await requestTeam(teamId, url, { method: "PUT", body, signal });
  return parseComposerDraft(asRecord(answer)?.data) ?? null;
}

export async function deleteConversationDraft(
  teamId: string,
  target: ConversationTarget,
  signal?: AbortSignal,
): Promise<void> {
  const url = `${conversationActionPath(teamId, target)}/composer_draft`;
  await requestTeam(teamId, url, { method: "DELETE", signal });
}
