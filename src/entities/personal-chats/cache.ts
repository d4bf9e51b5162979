import type { QueryClient } from "@tanstack/react-query";
import { readConversation, tellConversation } from "@/entities/conversations/rows";
import { threadDetailsCache } from "@/entities/threads/cache";
import { setQueryDataKeepingUpdatedAt } from "@/shared/lib/query/cacheAccess";
import { type RefetchOptions, refetchSoon } from "@/shared/lib/query/refetchSoon";
import { asTeamId, type MemberId } from "@/shared/lib/wire/ids";
import { keys, type Pages, readChats } from "./listed";
import type { DirectoryUser, PersonalChat, PersonalUnread } from "./records";
import { PERSONAL_SPACE, personalConversationKey, personalThreadKey } from "./threadKey";

/** What a cache of a thread is asked for by. */
export const personalScope = (chatId: string) => ({
  teamId: asTeamId(PERSONAL_SPACE),
  threadId: personalThreadKey(chatId),
});

function patch<Data>(client: QueryClient, key: readonly string[], change: (data: Data) => Data): void {
  const update = (data: Data | undefined) => (data === undefined ? undefined : change(data));
  setQueryDataKeepingUpdatedAt<Data>(client, key, update, { preserveUpdatedAt: true });
}

/** Null takes the chat out. */
function changeChat(
  client: QueryClient,
  chatId: string,
  change: (chat: PersonalChat) => PersonalChat | null,
): void {
  if (!readChats(client).some(({ id }) => id === chatId)) return;
  patch<Pages>(client, keys.list, (data) => ({
    ...data,
    pages: data.pages.map((page) => ({
      ...page,
      threads: page.threads.flatMap((chat) => (chat.id === chatId ? (change(chat) ?? []) : chat)),
    })),
  }));
}

/** Who the personal chats are with. Their last messages and counts stand with those of all conversations. */
export const personalChatsCache = {
  keys,
  readChats,
  changeChat,

  /** A new one comes first. */
  upsertChat(client: QueryClient, chat: PersonalChat): void {
    if (readChats(client).some(({ id }) => id === chat.id)) {
      const { title, users, avatarUrl } = chat;
      changeChat(client, chat.id, (known) => ({
        ...known,
        title: title || known.title,
        users: users.length > 0 ? users : known.users,
        avatarUrl: avatarUrl ?? known.avatarUrl,
      }));
      return;
    }
    patch<Pages>(client, keys.list, ({ pages: [first, ...others], pageParams }) => ({
      pages: first ? [{ ...first, threads: [chat, ...first.threads] }, ...others] : others,
      pageParams,
    }));
  },
  pinChat: (client: QueryClient, chatId: string, pinnedAt: number | null) =>
    changeChat(client, chatId, (chat) => ({ ...chat, pinnedAt })),
  /** The viewer isn't in it any more. All others move up, and further pages are asked for by their number. */
  dropChat(client: QueryClient, chatId: string): void {
    changeChat(client, chatId, () => null);
    threadDetailsCache.refuseDetails(client, personalScope(chatId));
    refetchSoon(client, keys.prefix);
  },

  /** The counts name every unread chat. */
  applyUnreadCounts(client: QueryClient, counts: readonly PersonalUnread[]): void {
    const named = new Map(counts.map((entry) => [entry.chatId, entry]));
    let total = 0;
    for (const id of new Set([...named.keys(), ...readChats(client).map(({ id }) => id)])) {
      const key = personalConversationKey(id);
      const { unread = 0, mentions } = named.get(id) ?? {};
      tellConversation(key, { is: "counted", unread, mentions });
      total += readConversation(key).unread;
    }
    patch<number>(client, keys.unreadTotal, () => total);
  },
  addToUnreadTotal: (client: QueryClient, difference: number) =>
    patch<number>(client, keys.unreadTotal, (total) => Math.max(0, total + difference)),

  applyOnline(client: QueryClient, userIds: readonly MemberId[]): void {
    const online = new Set(userIds);
    patch<DirectoryUser[]>(client, keys.directory, (people) =>
      people.some(({ id, isOnline }) => isOnline !== online.has(id))
        ? people.map((person) => ({ ...person, isOnline: online.has(person.id) }))
        : people,
    );
  },

  refetchSoon: (client: QueryClient, options?: RefetchOptions) => refetchSoon(client, keys.prefix, options),
};
