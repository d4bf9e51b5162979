/*
 * Builds the two texts that describe a share link: the chat it leads to, and how many accepted it
 * and who made it. Both look names up in the team overview and fall back to plainer words where it
 * has no entry.
 */
import type { AppShareLink } from "@/entities/apps/records";
import { chatKindLabel } from "@/entities/team-overview/peers";
import type { TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { findMember } from "@/entities/users/records";
import { translate } from "@/shared/lib/i18n/translate";
import type { MemberId } from "@/shared/lib/wire/ids";

type Overview = Pick<TeamOverviewSnapshot, "streams" | "chats" | "users">;

/** The chat that a link was made for, as far as the viewer may know it. */
export function shareTargetLabel({ target }: AppShareLink, { streams, chats }: Overview): string {
  if (target?.kind === "STREAM_THREAD") {
    const stream = streams.find(({ id }) => id === target.streamId)?.title;
    return stream ? translate("Чат в команде «{{stream}}»", { stream }) : translate("Чат команды");
  }
  // A link without a target matches no chat and ends as the plain word for one.
  const chat = chats.find(({ id }) => id === target?.id);
  if (chat?.name) return chat.name;
  if (chat) return chatKindLabel(chat);
  return translate(target?.kind === "PERSONAL_CHAT" ? "Личный чат" : "Чат");
}

export function shareLinkSubtitle(
  { acceptedCount, createdBy }: AppShareLink,
  { users }: Overview,
  viewerId: MemberId | null,
): string {
  const accepted = translate("Приняли: {{count}}", { count: acceptedCount });
  const author = findMember(users, createdBy);
  // Gives no name for the viewer's own link, an unknown author or a blank name; the count then
  // stands alone.
  const name = author?.id !== viewerId && author?.name?.trim();
  return name ? `${accepted} · ${translate("Ссылка от {{name}}", { name })}` : accepted;
}
