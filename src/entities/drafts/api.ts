import type { ReplyQuote } from "@/entities/messages/records";
import { getTeamApiBase } from "@/shared/config/apiBase";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { asRecord } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { parseComposerDraft, type ServerComposerDraft } from "./records";

type Id = string | number;

/** A conversation as the calls for its draft, mark, archive and alerts address it. */
export type ConversationTarget =
  { kind: "chat" | "stream"; id: Id } | { kind: "thread"; id: Id; streamId?: Id | null };

export function conversationActionPath(teamId: string, target: ConversationTarget): string {
  const base = getTeamApiBase(teamId);
  const id = toPathId(target.id);
  if (target.kind !== "thread") return `${base}/${target.kind}s/${id}`;
  const streamId = normalizeWireId(target.streamId);
  return streamId && streamId !== "0"
    ? `${base}/streams/${toPathId(streamId)}/threads/${id}`
    : `${base}/threads/${id}`;
}

function toPathId(value: unknown): string {
  const id = normalizeWireId(value);
  if (!id) throw new Error(`Некорректный id: ${value}`);
  return encodeURIComponent(id);
}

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
