import type { PersonalChat } from "@/entities/personal-chats/records";

/** Pinned ones first, by the time of their pin, then those in which something happened last. */
export function sortPersonalChats<Listed extends Pick<PersonalChat, "id" | "pinnedAt">>(
  chats: readonly Listed[],
  activeAt: (chat: Listed) => number,
): Listed[] {
  const pinOf = ({ pinnedAt }: Listed) => Math.max(0, pinnedAt ?? 0);
  return chats.toSorted((a, b) => pinOf(b) - pinOf(a) || (pinOf(a) > 0 ? 0 : activeAt(b) - activeAt(a)));
}
