import { getTeamApiBase } from "@/shared/config/apiBase";
import { normalizeWireId } from "../wire/wireId";

type Id = string;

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
