import type { InfiniteData, QueryClient } from "@tanstack/react-query";
import { readQueryData } from "@/shared/lib/query/cacheAccess";
import type { PersonalChat, PersonalChatsPage } from "./records";

// Apart from the rest of their cache, since each start names by it whom a last message mentions.

export type Pages = InfiniteData<PersonalChatsPage, number>;
export const keys = {
  prefix: ["global-chats"],
  list: ["global-chats", "list"],
  notifications: ["global-chats", "notifications"],
  directory: ["global-chats", "directory"],
  unreadTotal: ["global-chats", "unread-total"],
} as const;

export const readChats = (client: QueryClient): PersonalChat[] =>
  readQueryData<Pages>(client, keys.list)?.pages.flatMap(({ threads }) => threads) ?? [];
