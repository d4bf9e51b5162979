import type { ReplyQuote } from "@/entities/messages/records";
import { getTeamApiBase } from "@/shared/config/apiBase";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { buildAuthHeaders } from "@/shared/lib/http/authHeaders";
import { withTeamToken } from "@/shared/lib/session/withTeamToken";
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
  const body = JSON.stringify({
    text,
    reply_message_id: replyMessageId,
    reply_quote: (replyMessageId && replyQuote) || null,
  });
  const answer = await withTeamToken(
    teamId,
    (token, signal) =>
      apiRequest<unknown>(url, {
        method: "PUT",
        headers: buildAuthHeaders({ token, json: true }),
        body,
        signal,
      }),
    { signal },
  );
  return parseComposerDraft(asRecord(answer)?.data) ?? null;
}

export async function deleteConversationDraft(
  teamId: string,
  target: ConversationTarget,
  signal?: AbortSignal,
): Promise<void> {
  const url = `${conversationActionPath(teamId, target)}/composer_draft`;
  await withTeamToken(
    teamId,
    (token, signal) =>
      apiRequest<unknown>(url, { method: "DELETE", headers: buildAuthHeaders({ token }), signal }),
    { signal },
  );
}
