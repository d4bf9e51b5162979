import { translate } from "@/shared/lib/i18n/translate";
import type { OverviewChat, PeerRef } from "./records";

/** With one other person or bot. Services that tell no peers say it by the chat's type. */
export function isDirectChat(
  chat: { type?: string | null; peer?: PeerRef | null } | null | undefined,
): boolean {
  if (!chat) return false;
  return chat.peer === undefined ? chat.type === "PERSONAL_CHAT" : chat.peer !== null;
}

/** What kind of chat it is, beside its name. */
export function chatKindLabel(chat: { type?: string | null; peer?: PeerRef | null }): string {
  if (isDirectChat(chat)) return translate("Личный чат");
  return translate(isNotes(chat) ? "Личные заметки" : "Групповой чат");
}

/** A personal chat with nobody else. */
export const isNotes = (chat: { type?: string | null; peer?: PeerRef | null }): boolean =>
  chat.type === "PERSONAL_CHAT" && !isDirectChat(chat);

export function peerUserIdOf(chat: Pick<OverviewChat, "peer"> | null | undefined): string | null {
  return chat?.peer?.type === "USER" ? chat.peer.id : null;
}

/** Only services with peers and own titles send these, so the keys alone say what the client may offer. */
export function hasPeerFields(chat: object): boolean {
  return "peer" in chat || "customTitle" in chat;
}
