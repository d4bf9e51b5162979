import { type Chat, type ChatsPage, parseChatPayload } from "@/entities/chats/records";
import { mediaUrlIfSent } from "@/shared/lib/safeUrl";
import { asNumber, asRecord } from "@/shared/lib/wire/fields";
import { flag, memberId, number, type Parsed, record, text, url, whole } from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

const parsePlaceInList = record({
  avatarUrl: url("avatar_url").orNull,
  pinnedAt: number("pinned_date").orNull,
});

/** A chat of the personal space, as its list shows it. */
export type PersonalChat = Chat & Parsed<typeof parsePlaceInList>;

export function parsePersonalChat(value: unknown): PersonalChat | null {
  // Events may leave out which of the two types it is.
  const chat = parseChatPayload({ type: "GROUP_CHAT", ...asRecord(value) });
  const place = parsePlaceInList(value);
  return chat && place && { ...chat, ...place };
}

export interface PersonalChatsPage extends ChatsPage {
  threads: PersonalChat[];
}

/** Somebody whom the viewer can write to, whatever workspaces they share. */
export type DirectoryUser = Parsed<typeof parseDirectoryUser>;
export const parseDirectoryUser = record({
  id: memberId("uuid"),
  name: text("name"),
  isOnline: flag("is_online"),
  avatarUrl: whole(({ avatar_url }) => mediaUrlIfSent(avatar_url)),
});

/** What a message said before it was changed. */
export type EarlierText = Parsed<typeof parseEarlierText>;
export const parseEarlierText = record({ text: text("text_preview"), at: number("created_date").orNull });

/** What the service tells of a chat's unread messages; a chat that isn't named has none. */
export interface PersonalUnread {
  chatId: string;
  unread: number;
  mentions?: number;
}

/** The counts come as a list, or by chat. Null: nothing can be made of them. */
export function parsePersonalUnreadCounts(payload: unknown): PersonalUnread[] | null {
  const wire = asRecord(payload);
  const listed = [payload, wire?.counts].find(Array.isArray) as unknown[] | undefined;
  if (listed) {
    return listed.flatMap((entry) => {
      const { thread_id, stream_id, count, mentions_count } = asRecord(entry) ?? {};
      const chatId = normalizeWireId(thread_id);
      const unread = asNumber(count);
      // Some services name the chats of streams too.
      if (!chatId || unread === null || normalizeWireId(stream_id)) return [];
      const mentions = asNumber(mentions_count);
      return [{ chatId, unread, ...(mentions !== null && { mentions }) }];
    });
  }
  const counts = Object.entries(wire ?? {}).flatMap(([chatId, count]) => {
    const unread = asNumber(count);
    return /^[\da-f-]+$/i.test(chatId) && unread !== null ? [{ chatId: chatId.toLowerCase(), unread }] : [];
  });
  return counts.length > 0 ? counts : null;
}
