import {
  type ConversationTarget,
  conversationActionPath,
} from "@/shared/lib/addresses/conversationActionPath";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { asRecord } from "@/shared/lib/wire/fields";
import { parseComposerDraft, type Told, toldBy, type Words } from "./records";

/** Browsers let no larger ones go on when the page is left, and refuse to send them at all: 64 KiB in UTF-8. */
const MAX_KEPT_ALIVE = 20_000;

export async function saveConversationDraft(
  teamId: string,
  target: ConversationTarget,
  { text, replyToId, quote }: Words,
): Promise<Told | null> {
  const url = `${conversationActionPath(teamId, target)}/composer_draft`;
  const body = { text, reply_message_id: replyToId ?? null, reply_quote: (replyToId && quote) || null };
  const keepalive = JSON.stringify(body).length <= MAX_KEPT_ALIVE;
  const answer = await requestTeam(teamId, url, { method: "PUT", body, keepalive });
  return toldBy(parseComposerDraft(asRecord(answer)?.data));
}

export async function deleteConversationDraft(teamId: string, target: ConversationTarget): Promise<null> {
  const url = `${conversationActionPath(teamId, target)}/composer_draft`;
  await requestTeam(teamId, url, { method: "DELETE", keepalive: true });
  return null;
}
